/*
 * Puts executors through both stages of checking: the declaration in a program, and the loading of
 * the module that exports it. Two tests are tables that pair an executor with the message it must
 * give. Their cases mostly start from small valid pieces and spoil a field, so the message shows
 * which rule refused them. The last test takes valid executors through loading and on to the
 * choice of what to run.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  defineWorkflowExecutor,
  resolveExecutorDefinition,
  resolveExecutorExecution,
  type WorkflowExecutorDefinition,
} from "./index.ts";

/**
 * The least that counts as runnable: a workflow with a name and a `run` function, and a
 * `createInput` function.
 */
const run = { workflow: { name: "w", run: () => ({}) }, createInput: () => ({}) };
const main = { id: "main", title: "Main", ...run };
const project = { projectType: "workflow", defaultEntrypoint: "main", entrypoints: [main] };
const conversation = { projectType: "conversation", ...run };
/**
 * Valid as it stands, for a date control may leave out its type. The cases add what it must not
 * have.
 */
const date = { name: "day", control: "date" };

test("a declaration is refused with the first thing that is wrong", () => {
  // No message means that the declaration is accepted. Some cases break two rules to fix the order
  // of the checks: the date with type "number" and panel "quick" is refused for its type.
  const cases: [definition: object, message: string | undefined][] = [
    [project, undefined],
    [
      { ...project, entrypoints: [] },
      "Workflow executor entrypoints must contain at least one entrypoint.",
    ],
    [
      { ...project, entrypoints: [{ ...main, id: "Main" }] },
      'Workflow entrypoint id "Main" must match /^[a-z][a-z0-9_-]{0,63}$/.',
    ],
    [
      { ...project, entrypoints: [{ title: "x" }] },
      'Workflow entrypoint id "undefined" must match /^[a-z][a-z0-9_-]{0,63}$/.',
    ],
    [
      { ...project, entrypoints: [{ ...main, title: " " }] },
      'Workflow entrypoint "main" must declare a non-empty title.',
    ],
    [
      { ...project, entrypoints: [main, main] },
      'Workflow executor declares duplicate entrypoint id "main".',
    ],
    [
      { ...project, defaultEntrypoint: undefined },
      'Workflow executor defaultEntrypoint "undefined" does not match a declared entrypoint.',
    ],
    [{ ...conversation, entrypoints: [] }, undefined],
    [
      { params: [{ ...date, type: "number", panel: "quick" }] },
      'Date parameter "day" must use type: "string".',
    ],
    [
      { params: [date, { ...date, panel: "quick" }] },
      'Date parameter "day" cannot use panel: "quick".',
    ],
    [
      { ...project, entrypoints: [{ ...main, params: [{ ...date, options: [] }] }] },
      'Date parameter "day" cannot declare options.',
    ],
    [{ params: [{ name: "n", control: "text", type: "number", multiple: true }] }, undefined],
  ];
  for (const [definition, message] of cases) {
    // The cast gets the broken shapes past the compiler.
    const define = () => defineWorkflowExecutor(definition as WorkflowExecutorDefinition);
    // With an object as the expectation, the listed properties of the error are compared: a text
    // must be equal, a regular expression must match.
    if (message) assert.throws(define, { type: "input_validation", message });
    else assert.equal(define(), definition);
  }
});

test("a loaded module is refused when no run could start from it", () => {
  // The first case exports a bare workflow, which has none of the fields that mark an executor and
  // so counts as no export. The case with `tools` before `params` expects "params, tools", since
  // the message follows the order of the field list and not that of the executor.
  const cases: [executor: object, message: RegExp][] = [
    [
      run.workflow,
      /^Workflow "demo" must export an executor .*\n\nMigration example:\nworkflow\.defineExecutor/,
    ],
    [{ projectType: "kanban" }, /executor shape is not runnable/],
    [
      { workflow: {}, conversation: {} },
      /^Conversation "demo" must declare workflow and createInput/,
    ],
    [{ ...conversation, entrypoints: [] }, /^Conversation "demo" does not support entrypoints/],
    [{ ...project, tools: [], params: [] }, /removed top-level executor fields \(params, tools\)/],
    [{ ...project, defaultEntrypoint: " main " }, /defaultEntrypoint " main " does not match/],
    [{ ...project, defaultEntrypoint: "" }, /must declare a static defaultEntrypoint string/],
    [
      { ...project, entrypoints: [{ ...main, workflow: () => {} }] },
      /^Workflow "demo" contains an invalid entrypoint definition\. In "main", workflow must come from/,
    ],
    [
      { ...project, entrypoints: [{ ...main, createInput: undefined }] },
      /In "main", createInput must be/,
    ],
    [{ ...project, entrypoints: [undefined] }, /must come from workflow\.defineEntrypoint/],
    [{ ...project, entrypoints: [main, main] }, /declares duplicate entrypoint id "main"/],
  ];
  for (const [executor, message] of cases) {
    const resolve = () => resolveExecutorDefinition({ default: executor }, "demo");
    assert.throws(resolve, { type: "input_validation", message });
  }
});

test("the project type follows from the fields, and the entrypoint from the request", () => {
  const second = { ...main, id: "second", title: "Second" };
  // There is no `projectType` here: the entrypoints imply it, and the result must carry it.
  const workflow = resolveExecutorDefinition(
    { executor: { defaultEntrypoint: "main", entrypoints: [main, second] } },
    "demo",
  );
  assert.equal(workflow.projectType, "workflow");
  const choose = (id?: string) => resolveExecutorExecution(workflow, id, "demo").entrypointTitle;
  // A blank request means the default, and spaces around an id are cut off before the search.
  assert.deepEqual([choose(), choose(" "), choose(" second ")], ["Main", "Main", "Second"]);
  assert.throws(() => choose("other"), {
    message: 'Unknown entrypoint "other" for workflow "demo". It has: main, second.',
    metadata: {
      workflow: "demo",
      entrypointId: "other",
      defaultEntrypoint: "main",
      allowedEntrypoints: ["main", "second"],
    },
  });

  // A workflow and `createInput` without entrypoints imply a conversation.
  const talk = resolveExecutorDefinition({ executor: run }, "demo");
  assert.equal(talk.projectType, "conversation");
  // A conversation is executed as a whole, so the definition itself comes back, and a blank
  // request is no reason to refuse it.
  assert.equal(resolveExecutorExecution(talk, " ", "demo").execution, talk);
  assert.throws(
    () => resolveExecutorExecution(talk, "main", "demo"),
    /does not accept an entrypoint/,
  );
});
