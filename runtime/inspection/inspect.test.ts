/*
 * Checks what the static inspection tells about projects that exist as source text. Most tests
 * write a small project into a new folder below one shared temporary folder, hand its options to
 * an inspection function and compare the result with literals. The inspections share one cache
 * folder there as well, which matters to the test that inspects again in a child process and then
 * breaks the stored entries. The last test takes the shipped examples in place of written
 * projects.
 */
import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import { inspectLocalWorkflowStructure } from "../runner/structure/index.ts";
import { inspectWorkflowScripts, inspectWorkflowStructure } from "./index.ts";

const directory = createTemporaryFolder({ after });
// The cache looks this variable up each time it resolves its folder, so setting it after the
// imports is early enough. It keeps the tests out of the user's own cache, and child processes
// inherit it.
process.env["ORVANTA_CACHE_DIR"] = path.join(directory, "cache");

/**
 * Keys are paths relative to the project and values are file contents. The returned options use
 * the project folder as `cwd` too, which is why expected locations are plain names such as
 * "flows.ts".
 */
function createProject(files: Record<string, string>) {
  // A folder of its own for each call also means cache entries of its own, since entries are named
  // after `cwd` and `workflowDir`.
  const workflowDir = mkdtempSync(path.join(directory, "project-"));
  for (const [name, content] of Object.entries(files)) {
    const file = path.join(workflowDir, name);
    // Names such as "steps/index.ts" need their parent folder first; `recursive` also accepts a
    // folder that is already there.
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
  return { cwd: workflowDir, workflowName: "sample", workflowDir };
}

/**
 * Gives source text, not a workflow. The text is one expression, so that a test can put it after
 * `const x =` or in the parentheses of a default export.
 */
const define = (
  name: string,
) => `workflow.defineWorkflow({ name: "${name}", async run(input, context) {
  const answer = await workflow.runNode(node, input, context);
} })`;

// Each id stands for one way to reach a definition. "chain" goes from the barrel's `step as chain`
// to steps/index.ts, where `step` is `inner`, hence "In a folder". "all" arrives twice, straight
// from flows.ts and through others.ts, but both ways end at one definition, so it is found.
// "unclear" arrives from the same two files with two different definitions, so neither may be
// picked.
test("an entrypoint finds its workflow through imports and re-exports", () => {
  const names = [
    "direct",
    "folder",
    "dotted",
    "chain",
    "all",
    "standard",
    "same",
    "unclear",
    "circular",
    "fs",
  ];
  const { entrypoints, diagnostics } = inspectWorkflowStructure(
    createProject({
      "index.ts": `
        import { direct as here } from "./flows.js";
        import { folder } from "./steps";
        import { dotted } from "./dotted.workflow";
        import { chain, all, same, unclear, circular } from "./barrel";
        import standard from "./standard.ts";
        import fs from "node:fs";
        export const executor = workflow.defineExecutor({
          projectType: "workflow",
          defaultEntrypoint: "direct",
          entrypoints: [${names
            .map((id) => {
              const reference = id === "direct" ? "here" : id;
              return `workflow.defineEntrypoint({ id: "${id}", title: "T", workflow: ${reference} })`;
            })
            .join()}],
        });`,
      "flows.ts": `export const direct = ${define("Direct flow")};
        export const all = ${define("All")};
        export const unclear = ${define("One")};`,
      "steps/index.ts": `const inner = ${define("In a folder")}; export { inner as folder, inner as step };`,
      "dotted.workflow.ts": `export const dotted = ${define("With a dot")};`,
      "barrel.ts": `export { step as chain } from "./steps"; export * from "./flows"; export * from "./others";
        export { circular } from "./circle";`,
      "others.ts": `export * from "./flows"; export const unclear = ${define("Two")}; export const same = ${define("Same")};`,
      "standard.ts": `export default (${define("By default")});`,
      "circle.ts": `import { circular } from "./barrel"; export { circular };`,
    }),
  );
  // The last three have no definition to show: two candidates, a circle of re-exports and a module
  // of the platform. They keep the name that the entrypoint uses and have no file.
  assert.deepEqual(
    entrypoints?.map(({ workflowName, execution }) => [workflowName, execution.location?.file]),
    [
      ["Direct flow", "flows.ts"],
      ["In a folder", path.join("steps", "index.ts")],
      ["With a dot", "dotted.workflow.ts"],
      ["In a folder", path.join("steps", "index.ts")],
      ["All", "flows.ts"],
      ["By default", "standard.ts"],
      ["Same", "others.ts"],
      ["unclear", undefined],
      ["circular", undefined],
      ["fs", undefined],
    ],
  );
  // Those that aren't found may be there when the program runs.
  assert.deepEqual(diagnostics.violations, []);
});

test("a form is the same however constants put it together", () => {
  // Seven spellings of one form, each becoming the entrypoint with its index. In the sixth, the
  // members after `...mood` replace its name and flag, while its options stay, and these equal the
  // options of `city`. In the seventh, `shared.cities[0].name` leads through `CITY` to "Ulm".
  const settings = [
    "params: [city, mood]",
    "params: [...CITY_ONLY, mood]",
    "params: ALL",
    "params",
    "...shared",
    `"params": [{ ...mood, "name": "city", "flag": CITY_FLAG, defaultValue: "Ulm" }, mood]`,
    "params: [{ ...city, defaultValue: shared.cities[0].name }, shared.mood]",
  ];
  // The entrypoints are put together from constants as well: `e0` stands in the list itself and
  // the other six come from a spread array.
  const { entrypoints, diagnostics } = inspectWorkflowStructure(
    createProject({
      "index.ts": `
        const MOODS = ["glad", { "value": "sad", "label": "Sad" }] as const;
        const mood = { name: "mood", flag: "--mood", options: [...MOODS] };
        const CITY_FLAG = "--city", CITY = "Ulm", title = "Title";
        const city = { name: "city", flag: CITY_FLAG, options: MOODS, defaultValue: CITY };
        const CITY_ONLY = [city] satisfies Param[];
        const params = [...CITY_ONLY, mood], ALL = params, shared = { params, mood, cities: [{ name: CITY }] };
        ${settings.map((members, index) => `const e${index} = workflow.defineEntrypoint({ id: "e${index}", title, workflow: makeFlow(), ${members} });`).join("\n")}
        const others = [${settings.slice(1).map((_, index) => `e${index + 1}`)}];
        const projectType = "workflow", defaultEntrypoint = "e0", entrypoints = [e0, ...others];
        export const executor = workflow.defineExecutor({ projectType, defaultEntrypoint, entrypoints });`,
    }),
  );
  assert.deepEqual(diagnostics.violations, []);
  const type = "string";
  const options = [{ value: "glad" }, { value: "sad", label: "Sad" }];
  // No source states a type, so "string" is what a param gets without one, and the bare text
  // "glad" becomes an option with just a value.
  const expected = [
    { name: "city", flag: "--city", type, defaultValue: "Ulm", options },
    { name: "mood", flag: "--mood", type, options },
  ];
  assert.equal(entrypoints?.length, settings.length);
  for (const [index, { params }] of entrypoints!.entries()) {
    // The round trip through JSON drops members that are undefined, which a strict comparison
    // would count as differences. The setting is the message, so that a failure names its
    // spelling.
    assert.deepEqual(JSON.parse(JSON.stringify(params)), expected, settings[index]);
  }
});

test("a form offers all choices, or takes a text", () => {
  const all = [{ value: "all" }, { value: "2026", label: "This year" }];
  // `YEARS` comes from a module that the project does not have, so `YEARS.map(String)` can't be
  // read. The second case then shows no options at all rather than "all" alone, loses its select
  // control, and its panel turns from "quick" to "auxiliary". A textarea needs no choices and
  // stays. In the first case the number 2026 becomes the text "2026".
  const cases: [settings: string, shown: object][] = [
    [
      `options: ["all", { value: 2026, label: "This year" }], control: "radio"`,
      { options: all, control: "radio" },
    ],
    [
      `options: ["all", ...YEARS.map(String)], control: "select", panel: "quick"`,
      { panel: "auxiliary" },
    ],
    [`options: YEARS.map(String), control: "textarea"`, { control: "textarea" }],
    // Its resolver gives them.
    [`options: [], control: "select", panel: "quick"`, { control: "select", panel: "quick" }],
  ];
  const params = cases.map(
    ([settings], index) => `{ name: "p${index}", flag: "--p${index}", ${settings} }`,
  );
  const structure = inspectWorkflowStructure(
    createProject({
      "index.ts": `import { YEARS } from "./years";
        export const executor = workflow.defineExecutor({ projectType: "conversation", params: [${params}] });`,
    }),
  );
  const shown = structure.params!.map(({ options, control, panel }) => ({
    options,
    control,
    panel,
  }));
  assert.deepEqual(
    JSON.parse(JSON.stringify(shown)),
    cases.map(([, expected]) => expected),
  );
});

// Outer constants share their names with a local constant and a parameter. The local `params` must
// win, giving "inner". `tools` is the parameter of `build`, whose value is not followed to the
// call, so it stays undefined instead of taking the outer list.
test("a form takes what a name means where it stands", () => {
  const { entrypoints } = inspectWorkflowStructure(
    createProject({
      "index.ts": `
        const params = [{ name: "outer", flag: "--outer" }], tools = [{ name: "outer" }];
        function build({ tools }) {
          const params = [{ name: "inner", flag: "--inner" }];
          const entrypoint = workflow.defineEntrypoint({ id: "a", title: "A", workflow: flow, params, tools });
          return workflow.defineExecutor({ projectType: "workflow", defaultEntrypoint: "a", entrypoints: [entrypoint] });
        }
        export const executor = build({ tools: [] });`,
    }),
  );
  assert.deepEqual(
    entrypoints?.map(({ params, tools }) => [params?.map(({ name }) => name), tools]),
    [[["inner"], undefined]],
  );
});

test("copies of a program's files are no part of it", () => {
  const defineNode = (name: string) =>
    `export const ${name}Node = workflow.createOutputNode({ name: "${name}" });`;
  // The other files are reached in different ways: a static import that leads on through `export
  // *`, a dynamic import and a `require` call.
  const program = {
    "index.ts": `import { said } from "./said"; import("./called"); require("./required");
      const main = workflow.defineWorkflow({});
      export const executor = workflow.defineExecutor({
        projectType: "workflow",
        defaultEntrypoint: "new",
        entrypoints: [workflow.defineEntrypoint({ id: "new", title: "T", workflow: main })],
      });`,
    "said.ts": `export * from "./passed-on";`,
    "passed-on.ts": defineNode("said"),
    "called.ts": defineNode("called"),
    "required.ts": defineNode("required"),
  };
  // Every file gets two copies, for example ".history/said.ts" and "said copy.ts". The executor
  // below .history has the id "old", so that it would show up among the entrypoints if it were
  // read as part of the program.
  const copies = Object.entries(program).flatMap(([name, text]) => [
    [path.join(".history", name), text.replaceAll('"new"', '"old"')],
    [name.replace(".ts", " copy.ts"), text],
  ]);
  // No file imports plugin.ts, yet its node must be found: not being imported is not enough to
  // leave a file out.
  const project = createProject({
    ...program,
    ...Object.fromEntries(copies),
    // It may be loaded under a name that only the run knows.
    "plugin.ts": `${defineNode("plugin")} const said = 1;`,
  });
  const { entrypoints, definitions, diagnostics } = inspectWorkflowStructure(project);
  assert.deepEqual(diagnostics, { warnings: [], violations: [] });
  assert.deepEqual(
    entrypoints?.map(({ id }) => id),
    ["new"],
  );
  // said.ts is missing here because it just passes on what passed-on.ts defines; a node is located
  // where it is created.
  assert.deepEqual(
    Object.values(definitions.nodes).map(({ location }) => location.file),
    ["called.ts", "passed-on.ts", "plugin.ts", "required.ts"],
  );
});

test("a conversation of several files counts its run calls on, its branches per file", () => {
  const structure = inspectWorkflowStructure(
    createProject({
      "a.ts": `/* A comment
        is no part of what follows it. */
        const categories = [
          { name: "refund", description: "Money back" },
          { name: "other", description: DESCRIPTION },
        ];
        const classify = workflow.createQuestionClassifierNode({ categories });
        export const first = workflow.defineWorkflow({
          async run(input, context) {
            const intent = await workflow.runNode(classify, input, context);
            return workflow.runNode(classify, intent, context);
          },
        });`,
      "b.ts": `const sayNode = workflow.createOutputNode({ name: "say", metadata: { title: "Says it" } });
        export const second = workflow.defineWorkflow({
          async run(question, context) {
            if (question) await workflow.runIf(question, context, { name: "sure?", branches: [] });
          },
        });
        export const executor = workflow.defineExecutor({
          projectType: "conversation",
          registry: [{ name: "speaker", node: sayNode }],
          params: [{ name: "tone", flag: "--tone", options: ["dry", { value: "warm", label: "Warm" }] }],
          conversation: { defaultInput: { attachments: { images: true, files: MAYBE } } },
        });`,
    }),
  );

  const classifier = {
    kind: "branch",
    source: "question-classifier",
    order: 1,
    branchId: "branch_1",
    condition: "intent",
    location: { file: "a.ts", line: 10, column: 34 },
    branches: [
      {
        kind: "case",
        value: "refund",
        label: "refund",
        description: "Money back",
        condition: 'intent === "refund"',
        location: { file: "a.ts", line: 10, column: 34 },
        children: [],
      },
    ],
  };
  const { execution, definitions } = structure;
  // One list holds the steps of both workflows, two from a.ts and then one from b.ts.
  const [intent, returned, question] = execution!.children;
  assert.partialDeepStrictEqual(intent, classifier);
  // The second call takes `intent`, so its input points back to call 1. Its own answer is returned
  // without being bound to a variable, which leaves the branch without a condition.
  assert.partialDeepStrictEqual(returned, {
    branchId: "branch_2",
    condition: undefined,
    decision: {
      callId: "call_2",
      input: { kind: "node-output", callOrder: 1, nodeId: "classify", variable: "intent" },
      output: { kind: "workflow-output" },
    },
  });
  // Branch numbers start again in b.ts, hence "branch_1" for its `if`. Run calls count on from the
  // two of a.ts, so `runIf` is "call_3" and its id "run_if_3".
  assert.partialDeepStrictEqual(question, {
    branchId: "branch_1",
    branches: [
      {
        kind: "if",
        children: [
          {
            branchId: "run_if_3",
            condition: "sure?",
            decision: { callId: "call_3", input: { kind: "workflow-input", name: "question" } },
          },
        ],
      },
    ],
  });

  // The name is the one of the registry, not the node's own "say". Type and version are not
  // written in the source; the title is taken from the node's metadata.
  const registry = {
    name: "speaker",
    standardName: "output",
    metadata: { type: "output", title: "Says it", version: "1.0.0" },
  };
  assert.deepEqual(structure.registry, [registry]);
  assert.partialDeepStrictEqual(definitions.registry, { speaker: registry });
  assert.deepEqual(Object.keys(definitions.variables), ["categories", "first", "second"]);
  // The numbers must run from 1 without a gap across both files.
  assert.deepEqual(
    definitions.apiCalls.map(({ order }) => order),
    definitions.apiCalls.map((_, index) => index + 1),
  );
  // As text, where what is not known is left out.
  assert.deepEqual(JSON.parse(JSON.stringify([structure.params, structure.conversation])), [
    [
      {
        name: "tone",
        flag: "--tone",
        type: "string",
        options: [{ value: "dry" }, { value: "warm", label: "Warm" }],
      },
    ],
    { defaultInput: { attachments: { images: true } } },
  ]);
});

test("a project is all of its TypeScript, also behind links, but nothing that was built", (context) => {
  if (!canLink) return context.skip();
  const project = createProject({
    "index.ts": "",
    "steps/a.ts": "",
    "steps/dist/a.ts": "",
    "node_modules/b/index.ts": "",
    "types.d.ts": "",
    "view.tsx": "",
    ".hidden/c.ts": "",
  });
  const elsewhere = createProject({ "shared.ts": "" }).workflowDir;
  // This link and "back" below both lead round in circles, so a walk that follows links must
  // notice folders it has already seen.
  symlinkSync(project.workflowDir, path.join(project.workflowDir, "steps/up"));
  symlinkSync(elsewhere, path.join(project.workflowDir, "linked"));
  symlinkSync(project.workflowDir, path.join(elsewhere, "back"));
  // The target does not exist, but the name ends in ".ts" and so looks like a source. It must be
  // passed over without an error.
  symlinkSync("you@machine.1234", path.join(project.workflowDir, ".#index.ts"));
  const { files } = inspectWorkflowStructure(project).workflow;
  const expected = [".hidden/c.ts", "index.ts", "linked/shared.ts", "steps/a.ts"];
  assert.deepEqual(files, expected.map(path.normalize));
});

/** Administrators may read everything, and Windows has other permissions. */
const skip = !process.getuid?.();

test("a folder that the user may not read is no part of a project", { skip }, () => {
  const project = createProject({ "index.ts": "", "database/a.ts": "" });
  const closed = path.join(project.workflowDir, "database");
  const inspect = (folder: string) => {
    chmodSync(folder, 0);
    try {
      return inspectWorkflowStructure(project).workflow.files;
    } finally {
      // Without this the folder would stay closed when the inspection throws, and neither later
      // steps nor the clean-up could get into it.
      chmodSync(folder, 0o700);
    }
  };
  assert.deepEqual(inspect(closed), ["index.ts"]);
  // A closed folder inside a project is skipped, but a closed project folder must fail: otherwise
  // it would look like a project without sources.
  assert.throws(() => inspect(project.workflowDir), { code: "EACCES" });
});

test("a folder without sources has no executor", () => {
  const options = {
    cwd: directory,
    workflowName: "none",
    workflowDir: path.join(directory, "none"),
  };
  // The folder was never created. Unlike a closed one it counts as empty, and each inspection
  // reports what it misses: the check an executor, the structure a project type.
  assert.deepEqual(
    inspectWorkflowScripts(options).violations.map(({ name }) => name),
    ["executor"],
  );
  const { projectType, diagnostics } = inspectWorkflowStructure(options);
  assert.equal(projectType, undefined);
  assert.deepEqual(
    diagnostics.violations.map(({ name }) => name),
    ["projectType"],
  );
});

test("sources that were checked before are not parsed again", () => {
  const twoNodes = (name: string) =>
    `workflow.createTimerNode({ name: "${name}" }); workflow.createTimerNode({ name: "${name}" });`;
  // The byte order mark takes no column: the executor call and a space fill 58 columns, so the
  // first node starts at 59, and 41 characters later the second at 100. `__proto__` is a name that
  // plain objects treat specially when it is assigned, so results that hold it must survive being
  // stored and read.
  const project = createProject({
    "index.ts": `\uFEFFworkflow.defineExecutor({ projectType: "conversation" }); ${twoNodes("a")}`,
    "__proto__.ts": 'const __proto__ = { __proto__: 1, "__proto__": 2 };',
  });
  /** Inspects in a process that can't load the parser. */
  const inspectWithoutParser = (operation: string) => {
    const door = JSON.stringify(import.meta.resolve("./index.ts"));
    // The hook has to be in place before the inspection loads, hence the dynamic import after it.
    // A static import would be loaded before any line of the script runs.
    const script = `
      import { registerHooks } from "node:module";
      registerHooks({ load(url, context, next) {
        if (url.includes("/node_modules/typescript/")) throw new Error("The parser was loaded.");
        return next(url, context);
      } });
      const { ${operation} } = await import(${door});
      console.log(JSON.stringify(${operation}(${JSON.stringify(project)})));`;
    const output = execFileSync(process.execPath, ["--input-type=module", "-e", script], {
      cwd: directory,
      encoding: "utf8",
      stdio: ["ignore", "pipe", "pipe"],
    });
    return JSON.parse(output) as unknown;
  };
  const asJson = (value: unknown) => JSON.parse(JSON.stringify(value)) as unknown;

  // Nothing is stored for this new project yet, so the parser is needed and the child process
  // fails.
  assert.throws(() => inspectWithoutParser("inspectWorkflowScripts"), /The parser was loaded/);
  const check = inspectWorkflowScripts(project);
  assert.deepEqual(
    check.violations.map(({ locations }) => locations),
    [
      [
        { file: "index.ts", line: 1, column: 59 },
        { file: "index.ts", line: 1, column: 100 },
      ],
    ],
  );
  // Another folder to name files by doesn't throw out what was found for the first.
  inspectWorkflowScripts({ ...project, cwd: directory });
  assert.deepEqual(inspectWithoutParser("inspectWorkflowScripts"), asJson(check));
  // Arguments are evaluated in order, so the child process asks for the structure before this
  // process has ever made it. What the checks above stored must therefore be enough.
  assert.deepEqual(
    inspectWithoutParser("inspectWorkflowStructure"),
    asJson(inspectWorkflowStructure(project)),
  );

  // A text that changed is looked at anew, and so is everything when the entries are broken.
  writeFileSync(path.join(project.workflowDir, "__proto__.ts"), twoNodes("b"));
  // One violation for the doubled "a" in index.ts, which did not change, and one for the doubled
  // "b".
  assert.equal(inspectWorkflowScripts(project).violations.length, 2);
  const cache = path.join(directory, "cache", "inspection");
  // "{" is no complete JSON. This overwrites the entries of every project in the shared cache, not
  // just this one's.
  for (const entry of readdirSync(cache)) writeFileSync(path.join(cache, entry), "{");
  assert.equal(inspectWorkflowScripts(project).violations.length, 2);
});

test("every shipped example keeps the rules and shows what it does", () => {
  const examples = path.join(import.meta.dirname, "../../examples");
  // Examples are found by listing the folder, so a new one is checked without a change here.
  for (const entry of readdirSync(examples, { withFileTypes: true })) {
    if (!entry.isDirectory()) continue;
    const workflowDir = path.join(examples, entry.name);
    const structure = inspectLocalWorkflowStructure({ workflowDir });
    assert.deepEqual(structure.diagnostics, { warnings: [], violations: [] }, entry.name);
    // A project without entrypoints carries its execution itself, so the structure stands in as
    // the single item.
    for (const { execution } of structure.entrypoints ?? [structure]) {
      // A board has a page in place of steps.
      const hasSteps = execution!.children.length > 0;
      // This holds both ways: a kanban project must show no steps, and any other type at least
      // one.
      assert.equal(hasSteps, structure.projectType !== "kanban", entry.name);
    }
  }
});
