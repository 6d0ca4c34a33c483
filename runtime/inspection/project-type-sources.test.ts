/*
 * Runs small tables of inputs through the two functions taken from the inspection's index. Source
 * texts go in under made-up file names, and what comes back is compared as a declared type plus
 * pairs of file name and message, so both the order of the violations and the file they are blamed
 * on count. Preview paths are judged one by one as plain strings, without touching the disk.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  inspectWorkflowProjectTypeSources,
  shouldIncludeWorkflowStructurePreviewPath,
} from "./index.ts";

/**
 * The quoted key and the template literal without placeholders are deliberate: both still count as
 * a static declaration, and the rows that use this text rely on it.
 */
const WORKFLOW = 'workflow.defineExecutor({ "projectType": `workflow` })';
/**
 * Ends the messages about a missing, unreadable or unknown type, so a change to the accepted types
 * or their order shows up here.
 */
const CHOICES = 'Declare executor projectType as one of: "workflow", "conversation".';

/** The sources, the type that they declare, and the messages with the source that drew them. */
const CASES: [sources: string[], projectType: string | undefined, violations: string[][]][] = [
  [[], undefined, [["index.ts", `Workflow must define an executor with projectType. ${CHOICES}`]]],
  [
    ["// defineExecutor({})", "export {}"],
    undefined,
    [["0.ts", `Workflow must define an executor with projectType. ${CHOICES}`]],
  ],
  [[WORKFLOW, "", WORKFLOW], "workflow", []],
  [
    ["defineWorkflowExecutor(settings)"],
    undefined,
    [["0.ts", `workflow.defineExecutor must receive a static object with projectType. ${CHOICES}`]],
  ],
  [
    ["workflow.defineWorkflowExecutor({ projectType: 'workflow' as const })", WORKFLOW],
    "workflow",
    [["0.ts", `Executor projectType is missing or must be a string literal. ${CHOICES}`]],
  ],
  [
    ["workflow.defineExecutor({ projectType: 'kanban' })"],
    undefined,
    [["0.ts", `Unknown executor projectType "kanban". ${CHOICES}`]],
  ],
  [
    ["workflow.defineExecutor({ projectType: 'workflow', conversation: { enabled: true } })"],
    "workflow",
    [
      [
        "0.ts",
        'conversation.enabled was removed. Declare projectType: "conversation" and remove the outer enabled field.',
      ],
      ["0.ts", 'projectType: "workflow" cannot declare conversation settings.'],
    ],
  ],
  [
    [WORKFLOW, "workflow.defineExecutor({ projectType: 'conversation', conversation: SETTINGS })"],
    undefined,
    [
      ["1.ts", "Executor conversation settings must be a static object literal."],
      [
        "0.ts",
        "Workflow sources declare conflicting executor project types: workflow, conversation.",
      ],
    ],
  ],
];

test("sources tell which type of project they declare", () => {
  for (const [texts, projectType, violations] of CASES) {
    // The position becomes the name, so a second text is `1.ts`. The row without sources gets no
    // names at all, which is why its violation falls back to `index.ts`.
    const inspection = inspectWorkflowProjectTypeSources(
      texts.map((sourceText, index) => ({ fileName: `${index}.ts`, sourceText })),
    );
    assert.equal(inspection.projectType, projectType, texts.join());
    assert.deepEqual(
      inspection.violations.map(({ fileName, message }) => [fileName, message]),
      violations,
    );
  }
});

test("the name of a source tells its language", () => {
  // The markup comes before the executor, so the declaration is found only if the parser gets past
  // the JSX.
  const sourceText = `const view = <p>text</p>; ${WORKFLOW}`;
  const inspect = (fileName: string) =>
    inspectWorkflowProjectTypeSources([{ fileName, sourceText }]);
  // The extension is compared without regard to case, so `.TSX` still allows markup.
  assert.equal(inspect("index.TSX").projectType, "workflow");
  assert.equal(inspect("index.jsx").projectType, "workflow");
  assert.equal(inspect("index.ts").projectType, undefined);
});

test("previews leave out what is built, secret or temporary", () => {
  const paths = {
    "index.ts": true,
    "config/.env": false,
    ".env.local": false,
    ".env.example": true,
    ".envrc": true,
    "a.tmp": false,
    "a.TMP": true,
    "C:\\project\\node_modules\\a.ts": false,
    "src/dist": false,
    "": true,
  };
  // `.envrc` stays because it neither equals `.env` nor starts with `.env.`, and `a.TMP` because
  // the suffix is compared with its case. `src/dist` goes although the excluded name is the last
  // segment.
  for (const [path, included] of Object.entries(paths)) {
    assert.equal(shouldIncludeWorkflowStructurePreviewPath(path), included, path);
  }
});
