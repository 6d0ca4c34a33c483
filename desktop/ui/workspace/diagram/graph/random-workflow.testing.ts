/**
 * Writes workflows by chance: branches in loops, attempts that fail, helpers, called workflows, steps side by
 * side. Each call has a number in its input, so that a test can tell which of them an execution was.
 */

import { createModule } from "./module.testing.ts";

/** The same numbers for the same seed. */
function createDice(seed: number) {
  // All chance comes from this one state, so the order of rolls decides the project: an added or
  // moved roll changes what each seed writes.
  let state = seed;
  const roll = (sides: number) => {
    state = (state + 0x6d2b79f5) | 0;
    let value = Math.imul(state ^ (state >>> 15), 1 | state);
    value = (value + Math.imul(value ^ (value >>> 7), 61 | value)) ^ value;
    // The shift by zero makes the number unsigned. A negative one would give a negative remainder,
    // and `pick` would find nothing at that index.
    return ((value ^ (value >>> 14)) >>> 0) % sides;
  };
  return { roll, pick: <T>(choices: readonly T[]): T => choices[roll(choices.length)]! };
}

/**
 * Three ways to define a node around the same `act`, so that the ways of naming and typing nodes
 * get mixed.
 */
const NODE_FORMS = [
  (name: string) => `workflow.createOutputNode({ name: "${name}", format: act })`,
  (name: string) => `workflow.createInputNode({ name: "${name}", parse: act })`,
  (name: string) => `{ name: "${name}", run: act }`,
];

/**
 * The counts last for the whole run and begin at 1, so `visit(5) % 2 === 0` is false at first and
 * true the second time, also across calls of the same helper.
 */
const COMMON_CODE = `
  const visits = {};
  /** How often the run has come to a place. */
  export const visit = (place) => (visits[place] = (visits[place] ?? 0) + 1);
  export async function act({ id, fails, ms }) {
    if (ms) await new Promise((resolve) => setTimeout(resolve, ms));
    if (fails) throw new Error("Step " + id + " has failed.");
    return id;
  }`;

class ProjectWriter {
  readonly #dice: ReturnType<typeof createDice>;
  /**
   * Calls and places of `visit` draw on the same counter, so no number stands for two things.
   */
  #calls = 0;
  #isSideBySide = false;
  /** The names of the nodes that stand already. */
  readonly #nodes: string[] = [];
  readonly #ownNodes: string[] = [];
  readonly #otherNodes: string[] = [];
  readonly #imports = ["act", "visit"];
  readonly #helpers: string[] = [];
  readonly #workflows: string[] = [];

  constructor(seed: number) {
    this.#dice = createDice(seed);
  }

  write(): Record<string, string> {
    // The steps have to be written first: doing so fills the lists of nodes, imports, helpers and
    // workflows that are joined below.
    const body = this.#writeSteps(0);
    return {
      "package.json": "{}",
      "steps.ts": [COMMON_CODE, ...this.#otherNodes].join("\n"),
      "index.ts": createModule(
        `import { ${this.#imports.join(", ")} } from "./steps";
${[...this.#ownNodes, ...this.#helpers, ...this.#workflows].join("\n")}`,
        `const depth = mode?.depth ?? 0;\n${body}`,
      ),
    };
  }

  #writeSteps(level: number): string {
    const count = 1 + this.#dice.roll(level === 0 ? 6 : 3);
    return Array.from({ length: count }, () => this.#writeStep(level)).join("\n");
  }

  #writeStep(level: number): string {
    const { roll, pick } = this.#dice;
    // Steps at level 4 are always single calls, which is what ends the nesting. Above that, one in
    // three is.
    if (level > 3 || roll(3) === 0) return `await ${this.#writeNodeCall()};`;
    // Each call writes new steps with new numbers; the text is never used twice.
    const steps = () => this.#writeSteps(level + 1);
    const place = (this.#calls += 1);
    switch (roll(13)) {
      case 0:
      case 1:
        // All alternatives are written before `pick` chooses. Those not taken still use up rolls
        // and numbers and may leave nodes or helpers that nothing calls.
        return `if (${this.#writeCondition()}) {\n${steps()}\n} ${pick(["", `else {\n${steps()}\n}`, `else if (${this.#writeCondition()}) {\n${steps()}\n} else {\n${steps()}\n}`])}`;
      case 2:
        // The first visit takes case 1, the second the default and the third case 0.
        return `switch (visit(${place}) % 3) {\ncase 0:\n${steps()}\nbreak;\ncase 1:\n${steps()}\nbreak;\ndefault:\n${steps()}\n}`;
      case 3:
      case 4:
        return `await ${this.#writeLoop(steps)};`;
      case 5:
        return `await ${this.#writeBranches(steps)};`;
      case 6:
        // The middle call fails on each visit with a divisor of 1, and on every second one with 2.
        // The steps after it are then skipped.
        return `try {\n${steps()}\nawait ${this.#writeNodeCall(`visit(${place}) % ${1 + roll(2)} === 0`)};\n${steps()}\n} catch {\n${pick(["", steps()])}\n}`;
      case 7:
        // With a limit of 3 the first two attempts fail and the third succeeds; with 4 all three
        // fail and the run still goes on, as the catch is empty. Coming here again goes on
        // counting, so later attempts succeed sooner.
        return `for (let attempt${place} = 0; attempt${place} < 3; attempt${place} += 1) {\ntry {\nawait ${this.#writeNodeCall(`visit(${place}) < ${1 + roll(4)}`)};\nbreak;\n} catch {}\n}`;
      case 8:
        return `await ${this.#writeHelperCall(level)};`;
      case 9:
        return `await ${this.#writeWorkflowCall(level)};`;
      case 10:
        return this.#writeSideBySide(level, steps);
      case 11:
        return `await Promise.all([1, 2].map(async () => {\n${steps()}\n}));`;
      default:
        // Failures that nothing near them catches and questions are kept rare, as they can end the
        // run before later steps.
        if (roll(3) > 0) return `await ${this.#writeNodeCall()};`;
        return roll(2) === 0 ? `await ${this.#writeNodeCall("true")};` : this.#writeQuestion();
    }
  }

  #writeCondition(): string {
    const place = (this.#calls += 1);
    // The first condition never holds: `main` gets to depth 1 at most, and the four levels that
    // can call add no more than four. It gives paths that stay idle.
    return this.#dice.pick([
      "depth > 5",
      `visit(${place}) % 2 === 0`,
      `visit(${place}) > 2`,
      `visit(${place}) === 1`,
    ]);
  }

  /**
   * `depth` is whatever stands under that name where the text ends up: in `main`, a helper or a
   * called workflow.
   */
  #writeInput(more = ""): string {
    return `{ id: ${(this.#calls += 1)}, depth${more} }`;
  }

  #writeNodeCall(fails?: string): string {
    const { roll, pick } = this.#dice;
    // One call in five takes a node that stands already, so that one definition has several calls.
    const node = this.#nodes.length > 0 && roll(5) === 0 ? pick(this.#nodes) : this.#addNode();
    // Short waits of 0 to 2 ms let calls side by side end in another order than they began.
    const pause = this.#isSideBySide ? `, ms: ${roll(3)}` : "";
    const input = this.#writeInput(`${pause}${fails ? `, fails: ${fails}` : ""}`);
    return `workflow.runNode(${node}, ${input}, context)`;
  }

  /** In this file or the other one, and from there also under another name. */
  #addNode(form = this.#dice.pick(NODE_FORMS)): string {
    const number = this.#nodes.length + 1;
    const name = `stepNode${number}`;
    const source = `const ${name} = ${form(`step-${number}`)};`;
    const home = this.#dice.roll(4);
    // Under home 0 the node is imported by another name, and `used` is the one that holds in
    // index.ts. Calls must use it, while the definition keeps `name`.
    const used = home === 0 ? `otherNode${number}` : name;
    if (home < 2) {
      this.#otherNodes.push(`export ${source}`);
      this.#imports.push(home === 0 ? `${name} as ${used}` : name);
    } else {
      this.#ownNodes.push(source);
    }
    this.#nodes.push(used);
    return used;
  }

  /** The number of the last call, also where it doesn't come to its end, and a name for some. */
  #writeNames(): string {
    // Has to run right after the input is written and before any steps inside, or `#calls` would
    // already be the number of another call.
    const name = this.#dice.pick(["", `name: "part-${this.#calls}", `]);
    return `${name}metadata: { version: "${this.#calls}/" + depth }`;
  }

  #writeLoop(steps: () => string): string {
    const { roll } = this.#dice;
    const input = this.#writeInput();
    const names = this.#writeNames();
    // Zero rounds are possible: the loop then runs, but its steps don't.
    const rounds = roll(4);
    return roll(2) === 0
      ? `workflow.runFor(${input}, context, { ${names}, items: () => [1, 2, 3].slice(0, ${rounds}), run: async (value) => {\n${steps()}\nreturn value;\n} })`
      : `workflow.runWhile({ ...${input}, round: 0 }, context, { ${names}, condition: ({ round }) => round < ${rounds}, run: async (value) => {\n${steps()}\nreturn { ...value, round: value.round + 1 };\n} })`;
  }

  #writeBranches(steps: () => string): string {
    const branch = () =>
      `{ condition: () => ${this.#writeCondition()}, run: async () => {\n${steps()}\n} }`;
    // The order inside this template matters: input, then names, then the branches, whose
    // conditions and steps raise the counter.
    return `workflow.runIf(${this.#writeInput()}, context, { ${this.#writeNames()}, branches: [${branch()}, ${branch()}], else: { run: async () => {\n${this.#dice.pick(["", steps()])}\n} } })`;
  }

  #writeHelperCall(level: number): string {
    const steps = this.#writeSteps(level + 1);
    // The name is taken after the steps, because these may add helpers themselves. Taken before,
    // it could be given twice.
    const name = `help${this.#helpers.length + 1}`;
    this.#helpers.push(`async function ${name}(depth, context) {\n${steps}\n}`);
    return `${name}(depth, context)`;
  }

  /** The workflow may also be the one that calls. */
  #writeWorkflowCall(level: number): string {
    // The called workflow reads `next` as its own `depth`, while the input's `depth` stays that of
    // the caller. That tells a call in `main` from the same call further in.
    const input = this.#writeInput(", next: depth + 1");
    const names = this.#writeNames();
    // `main` calls itself only at depth 0, so the recursion ends after one round; deeper down the
    // expression is just false.
    if (this.#dice.roll(5) === 0) {
      return `(depth < 1 && workflow.runWorkflow(main, { ...${input}, depth: depth + 1 }, context, { ${names} }))`;
    }
    const steps = this.#writeSteps(level + 1);
    const name = `partWorkflow${this.#workflows.length + 1}`;
    this.#workflows.push(
      `const ${name} = workflow.defineWorkflow({ name: "${name}", async run({ next: depth }, context) {\n${steps}\n} });`,
    );
    return `workflow.runWorkflow(${name}, ${input}, context, { ${names} })`;
  }

  #writeSideBySide(level: number, steps: () => string): string {
    // Groups can stand inside each other. Restoring the earlier value, rather than false, keeps
    // the waits for what follows in the outer group.
    const before = this.#isSideBySide;
    this.#isSideBySide = true;
    const calls = Array.from({ length: 2 + this.#dice.roll(3) }, () => {
      switch (this.#dice.roll(5)) {
        case 0:
          return this.#writeLoop(steps);
        case 1:
          return this.#writeBranches(steps);
        case 2:
          return this.#writeHelperCall(level);
        case 3:
          return this.#writeWorkflowCall(level);
        default:
          return this.#writeNodeCall();
      }
    });
    this.#isSideBySide = before;
    return `await Promise.all([\n${calls.join(",\n")},\n]);`;
  }

  #writeQuestion(): string {
    // Passing a form skips the choice among `NODE_FORMS`, but the node is listed like others, so a
    // later call may pick it and ask as well.
    const node = this.#addNode(
      (name) => `workflow.createUserInputNode({ name: "${name}", params: [{ name: "way" }] })`,
    );
    return `await workflow.runNode(${node}, ${this.#writeInput()}, context);`;
  }
}

/** The files of a project. */
export function writeRandomProject(seed: number): Record<string, string> {
  // A new writer for each project keeps counters and lists apart, so the same seed gives the same
  // files again.
  return new ProjectWriter(seed).write();
}
