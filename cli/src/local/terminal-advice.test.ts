/*
 * Runs small workflow projects through the command line in a terminal and compares everything on
 * the screen with a pattern. Each case gives a program body and, where needed, project settings
 * and arguments. The loop at the end makes a test with its own project from each case; they run
 * concurrently, so none may rely on another.
 */
import assert from "node:assert/strict";
import { suite, test } from "node:test";
import { createProject, hasShell, typeInTerminal } from "../../orvanta-process.testing.ts";

suite("whoever sits at the terminal is told", { concurrency: true }, () => {
  // Shared by the last two cases, which differ in `createInput`: with it the leftover "x" is
  // reported, without it the screen stays empty.
  const params = `params: [{ name: "numbers", flag: "--numbers" }],`;
  const cases: [
    about: string,
    body: string,
    screen: RegExp,
    settings?: string,
    arguments?: string,
  ][] = [
    [
      // On a busy machine the steps begin a moment after their calls.
      "that an `await` is missing",
      `const slow = { name: "slow", run: () => new Promise((resolve) => setTimeout(resolve, 200)) };
      [1, 2].forEach(async (item) => { await workflow.runNode(slow, item, context); });
      await new Promise(setImmediate);`,
      /2 steps were still running when the workflow returned\. Is an `await` missing\?\n$/,
    ],
    [
      "nothing of a step that has lost a race",
      `const slow = { name: "slow", run: () => new Promise((resolve) => setTimeout(resolve, 200)) };
      await Promise.race([workflow.runNode(slow, 1, context), new Promise(setImmediate)]);`,
      /^$/,
    ],
    [
      "the author's own words about a failure, and the place",
      `throw new Error("The shop cannot be reached.", { cause: new Error("No route") });`,
      /\nNo route\nThe shop cannot be reached\.\nindex\.ts:\d+:\d+\n$/,
    ],
    [
      "why a project is refused, and where",
      `workflow.createOutputNode({ name: "shown" });`,
      /\nDuplicate node name "shown"\. \(index\.ts:1:14, index\.ts:4:\d+\)\n$/,
    ],
    [
      "that nobody takes an argument",
      "",
      /^Nothing takes the argument "--numbers=6 3"\. Write: --numbers "6 3"\nNothing takes the argument "x"\.\n$/,
      `${params} createInput: ({ paramValues }) => paramValues,`,
      `"--numbers=6 3" x`,
    ],
    ["nothing where the program reads its arguments itself", "", /^$/, params, "x"],
  ];
  for (const [about, body, expected, settings, typed = ""] of cases) {
    test(about, hasShell, async (t) => {
      const project = createProject(t, body, settings);
      const { screen } = await typeInTerminal(`orvanta run ${project} ${typed}`);
      // A pattern that ends in `$` also proves that the advice comes last on the screen, and
      // `/^$/` that nothing was printed at all.
      assert.match(screen, expected);
    });
  }
});
