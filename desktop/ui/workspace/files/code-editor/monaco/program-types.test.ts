/*
 * Runs the editor component's TypeScript worker under Node and compares what it reports for sample
 * programs with what is expected. The compiler's text is changed while it is being loaded, so the
 * load hook has to be registered before the worker is imported. One worker and one pretended file
 * serve all tests: a check puts its text into that file, raises the version, hands over the type
 * libraries and then asks for diagnostics. Because of this shared state, each check must be
 * awaited before the next one begins.
 */
import assert from "node:assert/strict";
import { globSync, readFileSync } from "node:fs";
import { registerHooks } from "node:module";
import path from "node:path";
import { test } from "node:test";
import { changeCompiler } from "./compiler-changes.ts";
import { COMPILER_OPTIONS, IGNORED_DIAGNOSTICS, TYPE_LIBRARIES } from "./program-types.ts";

const EXAMPLES = path.resolve(import.meta.dirname, "../../../../../../examples");

// As the build does.
registerHooks({
  // The inner `load` is the next loader in the chain and hides this method's own name. Every
  // module passes through here, but only the compiler's file has its source replaced.
  load(url, context, load) {
    const module = load(url, context);
    if (!url.endsWith("/typescriptServices.js")) return module;
    return { ...module, source: changeCompiler(String(module.source)) };
  },
});

/** A part of the editor component that has no types of its own. */
const WORKER: string = "monaco-editor/languages/features/typescript/tsWorker.js";
/**
 * A static import would be loaded before the hook above is registered, and the worker would then
 * get the unchanged compiler.
 */
const { TypeScriptWorker } = await import(WORKER);

const address = "file:///project/index.ts";
/**
 * Stands in for the editor's copy of an open text. `getValue` reads `text` at the time of the
 * call, so a later `Object.assign` is seen by the worker without a new object.
 */
const file = {
  uri: { path: "/project/index.ts", toString: () => address },
  version: 0,
  text: "",
  getValue: () => file.text,
};
/**
 * The libraries begin empty because `listMistakes` sets them before each check.
 */
const worker = new TypeScriptWorker(
  { getMirrorModels: () => [file] },
  { compilerOptions: COMPILER_OPTIONS, extraLibs: {} },
);

/** What the editor marks in a program. `others` are the files beside it, by name. */
async function listMistakes(text: string, others: Record<string, string> = {}): Promise<string[]> {
  // The compiler's language service compares versions to learn whether a text has changed. With
  // the old number it could answer for the program before.
  Object.assign(file, { text, version: file.version + 1 });
  const programs = Object.entries(others).map(([name, program]) => [
    `file:///project/${name}`,
    program,
  ]);
  const libraries = Object.entries({ ...TYPE_LIBRARIES, ...Object.fromEntries(programs) });
  const { version } = file;
  // They share the file's version, so that two projects with a file of the same name don't get
  // each other's text.
  worker.updateExtraLibs(
    Object.fromEntries(libraries.map(([name, content]) => [name, { content, version }])),
  );
  // Mistakes of syntax come first, then those of types. Tests that look at a mistake by its index
  // depend on this order.
  const found = [
    ...(await worker.getSyntacticDiagnostics(address)),
    ...(await worker.getSemanticDiagnostics(address)),
  ];
  // A message is either plain text or a chain of explanations, whose own `messageText` is its
  // first line. Plain text has no such field and is taken as it is.
  return found
    .filter(({ code }) => !IGNORED_DIAGNOSTICS.includes(code))
    .map(({ messageText: message }) => message.messageText ?? message);
}

test("the editor finds nothing wrong with the examples", async () => {
  // Files are grouped by their folder, one level deep: "a/x.ts" and "a/y.ts" make up the project
  // "a".
  const projects = Map.groupBy(globSync("*/*.ts", { cwd: EXAMPLES }), path.dirname);
  // Without this, a wrong path would find no files and the test would pass without having checked
  // one.
  assert.ok(projects.size > 0);
  for (const names of projects.values()) {
    const programs = Object.fromEntries(
      names.map((name) => [path.basename(name), readFileSync(path.join(EXAMPLES, name), "utf8")]),
    );
    // Each program is checked as index.ts, with all files of its folder beside it, itself
    // included. The two copies share no names, as the compiler options make every file a module.
    for (const [name, text] of Object.entries(programs)) {
      assert.deepEqual(await listMistakes(text, programs), [], name);
    }
  }
});

test("the editor finds nothing wrong with sound programs", async () => {
  // Between them they use packages without types as values, as types and as base classes,
  // variables that begin as an empty list or null, global names of Node, and the workflow object
  // with its parameters.
  const programs = [
    `import { readFile, type Stats } from "node:fs";
     import { Readable } from "node:stream";
     import type { Day, Loaf } from "bread";
     type Answer = { ok: true; loaf: Loaf<Day> } | { ok: false; error: string };
     const name: string = process.env.NAME ?? import.meta.dirname;
     class Oven extends Readable {
       bake(answer: Answer, stats: Stats): Day[] {
         if (!answer.ok) throw new Error(answer.error + name, { cause: stats });
         return answer.loaf.days.map((day) => day);
       }
     }
     new Oven().on("data", readFile);`,
    `const found = [];
     found.push(1);
     let last = null;
     last = found.length.toFixed();`,
    `import { readFile } from "node:fs/promises";
     const text: Buffer<ArrayBuffer> = await readFile("a");
     const timer: NodeJS.Timeout = setTimeout(() => text.toString(), 5).unref();
     const input: NodeJS.ReadableStream = process.stdin;`,
    `import { EventEmitter } from "node:events";
     import type { Request } from "express";
     import { z } from "zod";
     const Bread = z.object({ grams: z.number() });
     const bread: z.infer<typeof Bread> = Bread.parse({});
     new EventEmitter<{ baked: [number] }>().on("baked", (grams) => grams + bread.grams);
     export const readBread = ({ params }: Request) => params.bread;`,
    `import { parse } from "csv-parse/sync";
     const readRows = async (file: WorkflowResolvedFile) => (await file.readBuffer()).toString("latin1");
     const rows = parse(await readRows(process.argv));
     const names = [...new Set(rows.map((row) => row.bread))];
     names.map((name) => name.toUpperCase());
     const grams = Object.fromEntries(rows.map((row) => [row.bread, row.grams]));
     Object.entries(grams).sort(([, one], [, other]) => one - other);`,
    `import assert from "node:assert/strict";
     import { Oven, type Recipe } from "bakery";
     interface Rye extends Recipe { sourdough: boolean }
     const rye: Rye = { sourdough: true, grams: 700 };
     class StoneOven extends Oven<Rye> {
       override heat() { return this.stones; }
     }
     class SmallOven extends StoneOven {}
     const oven: StoneOven | undefined = SmallOven.find(rye.grams) ?? new SmallOven(rye);
     assert(oven);
     oven.heat().bake(oven.loaves);`,
    `interface Order { name: string; loaves: string[]; grams: number }
     const bake = workflow.defineWorkflow({
       name: "bake",
       run: async (order: Order, { kv }) => {
         const last = await kv.getValue<Order>("last");
         const count: number = await kv.getValue("count");
         return { errCode: 0, errMessage: order.name + last?.loaves.at(count) };
       },
     });
     const SEEDS = ["poppy", "sesame"] as const;
     workflow.createUserInputNode({ params: [{ name: "seed", options: SEEDS, defaultValue: SEEDS[0] }] });
     const shared = [
       { name: "grams", flag: "--grams", type: "number", options: [500, { value: 700 }], defaultValue: 700 },
       { name: "seeds", flag: "--seeds", multiple: true, options: SEEDS, defaultValue: SEEDS },
     ] as const;
     workflow.defineEntrypoint({
       id: "bake-again",
       title: "Bake again",
       workflow: bake,
       params: shared,
       createInput: ({ paramValues }) => paramValues as any,
       resolveParams: () => ({ params: { grams: { value: 500 }, seeds: { resolvedOptions: SEEDS } } }),
     });
     workflow.defineEntrypoint({
       id: "bake",
       title: "Bake",
       workflow: bake,
       params: [{ name: "name", flag: "--name" }, ...shared],
       createInput: ({ paramValues }): Order => ({
         name: paramValues.name,
         loaves: paramValues.loaves.map((loaf) => loaf.trim()),
         grams: Number(paramValues.grams.split(" ")[0]),
       }),
     });`,
  ];
  // The program itself is the message, so a failure shows which one was marked.
  for (const program of programs) assert.deepEqual(await listMistakes(program), [], program);
});

test("the editor marks what the workflow object and other files don't have", async () => {
  // Each statement after the import has one mistake, except for the class, whose use in the next
  // line has it. `Slice` has a known base, so "crust" must still be marked, although a class with
  // an unknown base may have any member. Likewise `grams` must stay a number on its way through
  // the set and the list, or `trim` would pass.
  const program = `
    import { weigh, type Loaf } from "./src/bread";
    const loaf: Loaf = { grams: "700" };
    weigh(loaf).toFixed();
    workflow.createOutputNode({ name: 3 });
    class Slice extends (class { grams = 1 }) {}
    new Slice().crust;
    [...new Set([700])].map((grams) => grams.trim());
    workflow.createNothing();`;
  // `weigh` returns a string, so marking `toFixed` proves that types are read from the other file.
  const bread = `
    export interface Loaf { grams: number }
    export const weigh = ({ grams }: Loaf) => String(grams);`;
  const mistakes = await listMistakes(program, { "src/bread.ts": bread });
  // A larger number would mean false alarms, a smaller one that something is let through. The
  // first, second and last are then looked at by their place in the program.
  assert.equal(mistakes.length, 6);
  assert.match(mistakes[0]!, /'string' is not assignable to type 'number'/);
  assert.match(mistakes[1]!, /'toFixed' does not exist on type 'string'/);
  assert.match(mistakes[5]!, /'createNothing' does not exist on type 'WorkflowRuntimeApi'/);
});
