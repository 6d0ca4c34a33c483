/*
 * Feeds source texts through the real analysis and merge and compares what the rules object to.
 * One table covers names that clash when compared loosely, one covers the narrower set of clashes
 * that refuses a project, and one covers how an executor has to be written. The first and last
 * analyse their rows together but merge them one by one, so rows cannot affect each other; the
 * middle one builds a whole project per row. Expected lists are ordered, so a change in the order
 * of the rules fails here as well.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { analyzeScripts } from "../source/index.ts";
import { mergeWorkflowModules } from "./modules.ts";
import { findRefusals, findWorkflowScriptRuleViolations } from "./rules.ts";

/**
 * Added on a line after the source, so the expected line numbers are those of the row itself. It
 * needs no entrypoints to pass: the rows with an empty list show that it draws no violation.
 */
const EXECUTOR = 'workflow.defineExecutor({ projectType: "conversation" });';

/** What a source with an executor breaks: for each violation its message and its lines. */
const NAMES: [source: string, violations: [message: string, lines: number[]][]][] = [
  ["const userName = 1;\nfunction other() { const user_name = 2; }", []],
  [
    "const userName = 1;\nconst user_name = 2;",
    [['Duplicate script declaration "userName".', [1, 2]]],
  ],
  ["const 步骤 = 1;\nconst 步骤二 = 2;", []],
  [
    ["查询 API", "调用 API", "Заказ 1", "Отчёт 1", "查询-api"]
      .map((name) => `workflow.createOutputNode({ name: "${name}" });`)
      .join("\n"),
    [['Duplicate node name "查询 API".', [1, 5]]],
  ],
  [
    "const [a, , { b: c = 1, ...d }] = x;\nconst C = 1;",
    [['Duplicate script declaration "c".', [1, 2]]],
  ],
  [
    "for (const x of y) {}\nfor (const x of y) {}\ntry {} catch (error) {}\ntry {} catch (error) {}",
    [
      ['Duplicate script declaration "x".', [1, 2]],
      ['Duplicate script declaration "error".', [3, 4]],
    ],
  ],
  ["function f(): void;\nfunction f() {}", [['Duplicate script declaration "f".', [1, 2]]]],
  [
    "class A { get b() { return 1; }\nset b(v) {} }",
    [['Duplicate script declaration "b".', [1, 2]]],
  ],
  ["interface Foo {}\nconst foo = 1;", [['Duplicate script declaration "Foo".', [1, 2]]]],
  [
    "const ask = workflow.createLLMNode();\nconst tell = workflow.createLLMNode({ name: NAME });\nconst say = workflow.createLLMNode({ model });",
    [['Duplicate node name "llm".', [1, 3]]],
  ],
  [
    'const a = workflow.createInputNode({ name: "Read File" });\nconst b = workflow.createTimerNode({ name: `read-file` });\ninterface ReadFile {}\nconst readFile = 1;',
    [
      ['Duplicate script declaration "ReadFile".', [3, 4]],
      ['Duplicate node name "Read File".', [1, 2]],
      [
        'Script declaration "readFile" conflicts with node name "Read File". Give one of them another name.',
        [4, 1, 2],
      ],
    ],
  ],
  [
    "const input = workflow.createInputNode();",
    [
      [
        'Script declaration "input" conflicts with node name "input". Give one of them another name.',
        [1, 1],
      ],
    ],
  ],
  ["const inputNode = workflow.createInputNode();", []],
  [
    "type WorkflowExecutorResultOfDailyReport = A | ns.WorkflowExecutorResult<X>;\ninterface DailyReportOutput {}",
    [],
  ],
  [
    "interface WorkflowExecutorResultOfDailyReport extends A {}",
    [
      [
        'Workflow output type "WorkflowExecutorResultOfDailyReport" must extend WorkflowExecutorResult.',
        [1],
      ],
    ],
  ],
];

// Case and separators don't tell names apart: `userName` equals `user_name`, and "Read File"
// equals both `read-file` and `ReadFile`. Letters outside the Latin alphabet have to survive the
// comparison, or "Заказ 1" and "Отчёт 1" would both shrink to "1". The message quotes the spelling
// that came first. Names inside a function body are not compared with those outside, as the first
// row shows.
test("names must be unique when they are compared loosely", () => {
  // One call analyses all rows, and the modules come back in the order of the scripts. The loop
  // below depends on that when it pairs a module with its row by index.
  const modules = analyzeScripts(
    "/project",
    NAMES.map(([source], index) => ({
      path: `/project/${index}.ts`,
      text: `${source}\n${EXECUTOR}`,
    })),
  );
  for (const [index, [source, expected]] of NAMES.entries()) {
    // The workflow's name decides which output type is checked: "daily-report" leads to
    // `WorkflowExecutorResultOfDailyReport`. A union with `ns.WorkflowExecutorResult<X>` in it
    // passes, while an interface that extends only `A` is refused.
    const violations = findWorkflowScriptRuleViolations(mergeWorkflowModules([modules[index]!]), {
      workflowName: "daily-report",
    });
    assert.deepEqual(
      violations.map(({ message, locations }) => [message, locations.map(({ line }) => line)]),
      expected,
      source,
    );
  }
});

/**
 * The same node is placed in two files. Beside `other.ts` it is a duplicate, but in `say.test.ts`
 * it doesn't count, so that project is accepted.
 */
const SAY = 'const say = workflow.createTimerNode({ name: "say it" });';

/** The messages for which a project with these sources is refused. */
const REFUSALS: [sources: Record<string, string>, messages: string[]][] = [
  [
    {
      "index.ts": `
        for (const item of a) {}
        for (const item of b) {}
        for (let i = 0; i < 2; i++) {}
        for (let i = 0; i < 2; i++) {}
        try {} catch (error) {}
        try {} catch (error) {}
        class Greeter { static greet() {} greet() {} get name() { return ""; } set name(name) {} }
        const greeter = new Greeter();
        const Color = { red: 1 };
        type Color = keyof typeof Color;
        interface Options { a: 1 }
        interface Options { b: 1 }
        function load(from: string): void;
        function load(from: URL): void;
        function load() {}
        const userName = 1, user_name = 2;
        interface Summary {}
        const summary = workflow.defineWorkflow({});`,
    },
    [],
  ],
  [
    {
      "index.ts": 'const sayIt = workflow.createTimerNode({ name: "say it" }), SayIt = 1;',
      "lib.ts": "function sayIt() {}",
    },
    [],
  ],
  [{ "index.ts": SAY, "say.test.ts": SAY }, []],
  [{ "index.ts": SAY, "other.ts": SAY }, ['Duplicate node name "say it".']],
  [
    {
      "index.ts": `const say = (name) => workflow.createOutputNode({ name });
        const tell = (options) => workflow.createOutputNode(options);
        const shout = (options) => workflow.createOutputNode({ ...options, title });
        const ask = (name) => workflow.createUserInputNode({ name });
        const plain = [workflow.createOutputNode(), workflow.createUserInputNode()];`,
    },
    [],
  ],
  [
    {
      "index.ts": `const ask = (options) => workflow.createUserInputNode(options);
        const request = (options) => workflow.createUserInputNode({ ...options, title });`,
    },
    ['Duplicate node name "user-input".'],
  ],
];

// Overloads, accessor pairs, merged interfaces and repeated loop variables are ordinary TypeScript
// and pass here, although the looser rules above object to several of them. What refuses a project
// in these rows is two nodes with one name. An output node whose options are passed in or spread
// doesn't count under the default name, but a user input node does, so two of those clash as
// "user-input".
test("a name that is declared again refuses a project only where it tells nodes apart", () => {
  for (const [sources, expected] of REFUSALS) {
    const scripts = Object.entries(sources).map(([name, text]) => ({
      path: `/project/${name}`,
      text,
    }));
    // The executor gets a file of its own, so the expected messages come from the row's sources
    // alone and their text stays untouched.
    scripts.push({ path: "/project/executor.ts", text: EXECUTOR });
    // The modules are merged without `leaveOutCopies`. With it, `other.ts`, which `index.ts`
    // doesn't import and which repeats a step, would be dropped before its duplicate node could be
    // seen.
    const analysis = mergeWorkflowModules(analyzeScripts("/project", scripts));
    const messages = findRefusals(analysis, {}).map(({ message }) => message);
    // Messages alone are compared, without lines or files. The serialized sources serve as the
    // failure text, so a failing row can be recognised.
    assert.deepEqual(messages, expected, JSON.stringify(sources));
  }
});

/**
 * Builds source text, not an entrypoint. The members are pasted between braces, which is why one
 * row has to replace `{ ...main }` with `main` to get an argument that is no object literal.
 */
const entrypoint = (members: string) => `workflow.defineEntrypoint({ ${members} })`;
/**
 * `members` is pasted in front of `entrypoints`, so a row that passes its own text must end it
 * with a comma and must repeat `defaultEntrypoint` if it wants one. An empty first argument yields
 * `entrypoints: []`.
 */
const executor = (entrypoints: string, members = 'defaultEntrypoint: "main",') =>
  `workflow.defineExecutor({ projectType: "workflow", ${members} entrypoints: [${entrypoints}] });`;
/**
 * `flow` is the workflow that the test declares in front of each source. Without that declaration
 * the reference would not resolve, and the rows would draw the objection that entrypoint "c" gets
 * for `missing`.
 */
const MAIN = 'id: "main", title: "Main", workflow: flow';

/** Each objection as "type, name: message", warnings as "warning: message". */
const EXECUTORS: [source: string, objections: string[]][] = [
  [executor(entrypoint(MAIN)), []],
  [executor(entrypoint(`${MAIN}, params: [], resolveParams`)), []],
  [executor(entrypoint(`${MAIN}, params`)), []],
  [
    `workflow.defineExecutor({ projectType: "workflow" as const, defaultEntrypoint: "main", entrypoints: [${entrypoint('id: "main" as const, title: "Main", workflow: flow')}] });`,
    ['warning: Executor project type was inferred as "workflow" for compatibility.'],
  ],
  [
    "workflow.defineExecutor(settings);",
    [
      "warning: Executor project type could not be read statically and will be resolved at runtime.",
    ],
  ],
  [
    'workflow.defineExecutor({ projectType: "kanban" });',
    [
      "warning: Executor project type could not be inferred statically and will be resolved at runtime.",
    ],
  ],
  [
    executor("", 'defaultEntrypoint: IMPORTED, tools: [], "params": [],'),
    [
      "legacy_workflow_executor_fields, params: Workflow executors no longer accept top-level params. Move it into workflow.defineEntrypoint(...).",
      "legacy_workflow_executor_fields, tools: Workflow executors no longer accept top-level tools. Move it into workflow.defineEntrypoint(...).",
      "invalid_workflow_entrypoints, defaultEntrypoint: Workflow executor defaultEntrypoint must be a static string literal.",
      "invalid_workflow_entrypoints, entrypoints: Workflow executor entrypoints must contain at least one entrypoint.",
    ],
  ],
  [
    executor(
      [
        "main",
        entrypoint("...main").replace("{ ...main }", "main"),
        entrypoint('id: `m${1}`, title: "M"'),
        entrypoint('id: "Main", title: "M"'),
        entrypoint('id: "main", title: " "'),
        entrypoint(MAIN),
        entrypoint('id: "a", title: "A", workflow: flow, description'),
        entrypoint('id: "b", title: "B"'),
        entrypoint('id: "c", title: "C", workflow: missing'),
      ].join(),
    ),
    [
      "invalid_workflow_entrypoints, entrypoints: Each entrypoints element must directly call workflow.defineEntrypoint({...}).",
      "invalid_workflow_entrypoints, entrypoints: workflow.defineEntrypoint(...) must receive an inline object literal.",
      "invalid_workflow_entrypoints, id: Workflow entrypoint id must match /^[a-z][a-z0-9_-]{0,63}$/.",
      "invalid_workflow_entrypoints, Main: Workflow entrypoint id must match /^[a-z][a-z0-9_-]{0,63}$/.",
      'invalid_workflow_entrypoints, main: Workflow entrypoint "main" must declare a non-empty static title.',
      'invalid_workflow_entrypoints, main: Workflow executor declares duplicate entrypoint id "main".',
      'invalid_workflow_entrypoints, a: Workflow entrypoint "a" description must be a static string literal when provided.',
      'invalid_workflow_entrypoints, b: Workflow entrypoint "b" must reference a statically named workflow definition.',
      'invalid_workflow_entrypoints, c: Workflow entrypoint "c" must reference a workflow defined with workflow.defineWorkflow(...) in this project.',
    ],
  ],
  [
    executor(
      entrypoint(
        `${MAIN}, params: [date, { name: "day" }, { name: "day", flag: "--day", control: "date", options: CHOICES }]`,
      ),
      'defaultEntrypoint: "other", conversation: { enabled: true },',
    ),
    [
      "warning: Legacy conversation.enabled is ignored; the inferred executor project type controls conversation behavior.",
      'warning: Conversation settings are ignored when the executor project type is "workflow".',
      "invalid_executor_param_configuration, params: Each workflow entrypoint param must be an inline object literal.",
      "invalid_executor_param_configuration, params: Workflow entrypoint params must declare static name and flag values.",
      'invalid_executor_param_configuration, day: Date parameter "day" cannot declare options.',
      'invalid_workflow_entrypoints, defaultEntrypoint: Workflow executor defaultEntrypoint "other" does not match a declared entrypoint.',
    ],
  ],
  [
    executor(entrypoint(`${MAIN}, params: PARAMS`), 'defaultEntrypoint: "main", conversation,'),
    [
      "invalid_executor_param_configuration, params: Workflow entrypoint params must be a static array.",
    ],
  ],
  [
    executor(entrypoint(MAIN), 'defaultEntrypoint: "main", conversation: SETTINGS,'),
    [
      "project_type_configuration_conflict, conversation: Executor conversation settings must be an object literal.",
    ],
  ],
  [
    'workflow.defineExecutor({ projectType: "conversation" }); workflow.defineExecutor({ entrypoints: LIST });',
    [
      'warning: Executor project type was inferred as "workflow" for compatibility.',
      "warning: Workflow source declares conflicting executor project types: conversation, workflow. The first type will be used for structure preview.",
      "invalid_workflow_entrypoints, defaultEntrypoint: Workflow executor defaultEntrypoint must be a static string literal.",
      "invalid_workflow_entrypoints, entrypoints: Workflow executor entrypoints must be a non-empty static array.",
    ],
  ],
];

// Things that cannot be read statically mostly end as warnings when they concern the project type,
// and as violations when they concern entrypoints or params. An entrypoint that is refused still
// claims its id: the "main" with a blank title is objected to for the title, and the next "main"
// is then a duplicate. "Main" fails the pattern because of its capital.
test("an executor must be written out", () => {
  // The workflow is declared on the same line as the row's source, in the same module, so
  // `workflow: flow` resolves without an import.
  const modules = analyzeScripts(
    "/project",
    EXECUTORS.map(([source], index) => ({
      path: `/project/${index}.ts`,
      text: `const flow = workflow.defineWorkflow({}); ${source}`,
    })),
  );
  for (const [index, [source, expected]] of EXECUTORS.entries()) {
    // A merge of one module cannot find a conflict between files. The conflict in the last row
    // therefore comes from the analysis of a single source, and its message says "source" where
    // the merge would say "sources".
    const analysis = mergeWorkflowModules([modules[index]!]);
    // Warnings are listed before violations, whatever their place in the source. The name in an
    // objection is the entrypoint's or param's own if it could be read, otherwise the field at
    // fault: a param without a flag is reported under `params`, the date param with options under
    // `day`. No workflow name is passed here, unlike in the test of names.
    assert.deepEqual(
      [
        ...analysis.structureWarnings.map(({ message }) => `warning: ${message}`),
        ...findWorkflowScriptRuleViolations(analysis).map(
          ({ type, name, message }) => `${type}, ${name}: ${message}`,
        ),
      ],
      expected,
      source,
    );
  }
});
