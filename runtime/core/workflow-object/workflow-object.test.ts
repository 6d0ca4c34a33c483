/*
 * Checks the global `workflow` table and the type library that describes it to the editor. The
 * first test looks at the installed object. The others write a library into a temporary folder,
 * run the TypeScript compiler on it with some programs and expect no output, once with the library
 * as it is and once with three of its types swapped for the runtime's own.
 */
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import { globSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import { describe, test } from "node:test";
import { promisify } from "node:util";
import { WORKFLOW_GLOBAL_TYPES } from "@orvanta/shared/workflow-global";
import { installWorkflowRuntimeGlobal } from "./index.ts";

test("the global object is one table of 43 members", () => {
  const table = installWorkflowRuntimeGlobal();
  assert.equal((globalThis as { workflow?: unknown }).workflow, table);
  assert.equal(installWorkflowRuntimeGlobal(), table);
  // Adding or removing a member means changing this number too.
  assert.equal(Object.keys(table).length, 43);
});

describe("the editor's type library", () => {
  const root = path.resolve(import.meta.dirname, "../../..");

  const findFixture = (name: string) => path.join(import.meta.dirname, "fixtures", name);

  /** Type-checks programs against the library, as a code editor does. */
  async function check(library: string, programs: string[]): Promise<string> {
    const folder = await mkdtemp(path.join(os.tmpdir(), "orvanta-types-"));
    try {
      await writeFile(path.join(folder, "orvanta-global.d.ts"), library);
      // The folder lies outside the project, so the Node types need an absolute path. Forced
      // module detection keeps top-level names of different programs from clashing.
      const compilerOptions = {
        noEmit: true,
        strict: true,
        target: "es2024",
        module: "preserve",
        lib: ["es2024", "esnext", "dom", "dom.iterable", "dom.asynciterable"],
        moduleDetection: "force",
        allowImportingTsExtensions: true,
        typeRoots: [path.join(root, "node_modules/@types")],
        types: ["node"],
      };
      const files = ["orvanta-global.d.ts", ...programs];
      await writeFile(
        path.join(folder, "tsconfig.json"),
        JSON.stringify({ compilerOptions, files }),
      );
      const tsc = path.join(root, "node_modules/typescript/bin/tsc");
      const run = promisify(execFile)(process.execPath, [tsc, "-p", folder]);
      // The compiler exits with an error code when it finds mistakes and prints them to stdout, so
      // the rejection is turned into that text; an empty string means that all compiled.
      return await run.then(
        () => "",
        (failure: { stdout: string }) => failure.stdout,
      );
    } finally {
      await rm(folder, { recursive: true });
    }
  }

  test("programs compile against it, the examples too", async () => {
    const examples = globSync(path.join(root, "examples/*/index.ts"));
    // A pattern that matches nothing would let the test pass without a single example.
    assert.notEqual(examples.length, 0);
    const programs = ["hello.ts", "rounds.ts", "every-member.ts"].map(findFixture);
    assert.equal(await check(WORKFLOW_GLOBAL_TYPES, [...programs, ...examples]), "");
  });

  test("it declares what the runtime offers", async () => {
    // These records are wider or narrower on purpose; here both sides must speak of the same.
    const shared = {
      WorkflowContext: "core/run/context.ts",
      WorkflowLLMChatInput: "stores/models/types.ts",
      WorkflowLLMChatResult: "stores/models/types.ts",
    };
    let library = WORKFLOW_GLOBAL_TYPES;
    for (const [name, file] of Object.entries(shared)) {
      // `[^]` also matches line breaks, and the lazy repeat stops at the first brace that starts a
      // line, which is the end of this interface.
      const declaration = new RegExp(`declare interface ${name} \\{[^]*?\\n\\}`);
      // Without a match, `replace` would change nothing and the library's own type would stay in
      // place unnoticed.
      assert.match(library, declaration);
      // Quotes the path for use in code and escapes the backslashes of Windows paths.
      const source = JSON.stringify(path.join(root, "runtime", file));
      library = library.replace(declaration, `declare type ${name} = import(${source}).${name};`);
    }
    assert.equal(await check(library, [findFixture("runtime-table.ts")]), "");
  });
});
