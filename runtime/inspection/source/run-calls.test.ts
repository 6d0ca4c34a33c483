/*
 * Runs small workflow bodies through `analyzeScripts` and compares the resulting trees with
 * expected outlines. Each entry of `BODIES` pairs the text of a `run` body with its outline, and
 * `node` and `loop` build the repeated parts of that text. The test puts each body in a file of
 * its own, analyses them all in one call, then lets `outline` reduce each tree to strings and
 * nested records.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowSourceTreeItem } from "../analysis.ts";
import { analyzeScripts } from "./index.ts";

/** Each item as "what call@item", with the numbers that the analysis gave it. */
function outline(items: WorkflowSourceTreeItem[]): unknown[] {
  return items.map((item) => {
    switch (item.kind) {
      case "call":
        // The first number is given once, when the call is registered; the one behind the @ is
        // taken from a running count whenever an item is placed. In the first body `a` is `1@2`
        // because registering the loop had already used 1 for `d`.
        return `${item.nodeRef} ${item.callOrder}@${item.order}`;
      case "if":
        return {
          [`if @${item.order}`]: item.branches.map(({ kind, condition, children }) => {
            // An `else` has no condition, yet its undefined stays in the row, so expected rows
            // must spell it out.
            return [kind, condition, ...outline(children)];
          }),
        };
      case "run-if":
        return {
          [`run-if ${item.callOrder}@${item.order}`]: item.branches.map(
            ({ kind, label, children }) => [kind, label, ...outline(children)],
          ),
        };
      case "loop":
        return { [`${item.source} ${item.callOrder}@${item.order}`]: outline(item.children) };
    }
  });
}

/**
 * The name goes into the text as it stands, so a whole expression can be passed to make a call
 * within a call.
 */
const node = (name: string) => `await workflow.runNode(${name}, input, context);`;
const loop = (body: string) =>
  `await workflow.runFor(input, context, { items: [1], run: async () => { ${body} } });`;

const BODIES: [body: string, outline: unknown[]][] = [
  [
    `const a = ${node("a")} if (a) { ${node("b")} } else { ${node("c")} } ${loop(node("d"))}`,
    [
      "a 1@2",
      {
        "if @3": [
          ["if", "a", "b 2@4"],
          ["else", undefined, "c 3@5"],
        ],
      },
      { "run-for 4@7": ["d 5@6"] },
    ],
  ],
  [
    // Every loop takes new numbers for its body each time that it is met.
    loop(loop(loop(node("a")))),
    [{ "run-for 1@10": [{ "run-for 2@9": [{ "run-for 3@8": ["a 4@7"] }] }] }],
  ],
  [
    `if (x) ${node("a")} else if (y) { ${node("b")} } else { if (z) ${node("c")} }`,
    [
      {
        "if @1": [
          ["if", "x", "a 1@2"],
          ["else-if", "y", "b 2@3"],
          ["else", undefined, { "if @4": [["if", "z", "c 3@5"]] }],
        ],
      },
    ],
  ],
  [
    `await workflow.runIf(input, context, {
       branches: [...more, { label: "first", condition: () => workflow.runNode(unseen), run: () => workflow.runNode(a) }, { run: elsewhere }],
       else: { run() { ${loop(node("b"))} } },
     });`,
    [
      {
        "run-if 1@5": [
          ["else-if", "first", "a 2@1"],
          ["else-if", undefined],
          ["else", "else", { "run-for 3@3": ["b 4@2"] }],
        ],
      },
    ],
  ],
  [
    // Callbacks and arguments of other calls are no part of the sequence, statements are.
    `list.map(() => workflow.runNode(unseen));
     ${node("workflow.runNode(unseen)")}
     const later = () => workflow.runNode(unseen);
     function step() { ${node("a")} }
     for (const x of list) { try { ${node("b")} } finally { await workflow.runWorkflow(child, x); } }
     return workflow.runStreamNode();`,
    ["workflow.runNode(unseen) 2@1", "a 5@2", "b 6@3", "child 7@4", "unknown 8@5"],
  ],
  [
    // A source that a program wrote may hold expressions of any length.
    `const total = ${"1 + ".repeat(10_000)}${node("a")}`,
    ["a 1@1"],
  ],
];

test("what a workflow's run method does becomes a tree", () => {
  const modules = analyzeScripts(
    "/project",
    BODIES.map(([body], index) => ({
      path: `/project/${index}.ts`,
      text: `const flow = workflow.defineWorkflow({ async run(input, context) { ${body} } });`,
    })),
  );
  for (const [index, [body, expected]] of BODIES.entries()) {
    // Each text defines a single workflow, so its first tree is the one to compare.
    const [tree] = modules[index]!.analysis.structureTrees;
    assert.deepEqual(outline(tree!.children), expected, body);
  }
});
