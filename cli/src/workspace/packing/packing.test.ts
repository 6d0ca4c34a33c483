/*
 * Runs the pack command on projects that each test writes to folders of its own, then looks at
 * what the command printed and left on disk. The first test lists one archive to see which
 * neighbours and files went in, the second starts four packs at once to see that they stay apart,
 * and the third gives the command projects that it must refuse. The first two read archives and
 * skip themselves without tar; the third expects no archive and always runs.
 */
import assert from "node:assert/strict";
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import path from "node:path";
import { suite, test } from "node:test";
import { hasTar, listArchive, writeFiles } from "../../../files.testing.ts";
import { createFolder, orvanta } from "../../../orvanta-process.testing.ts";

const RULES = { ".workflowignore": "*.log" };
/** Longer than the place that an archive has for a name. */
const LONG_NAME = `${"deep-".repeat(30)}.ts`;

suite("packing", { concurrency: true }, () => {
  test("a package holds the project and every neighbour that its sources name", async (t) => {
    if (!hasTar) return t.skip("there is no tar");
    const home = createFolder(t);
    const output = path.join(home, "out", "demo.tgz");
    // The chain runs from folder to first, on to second, and through the reference in globals.d.ts
    // to third, which names first again, so the walk must end in spite of the circle. The dynamic
    // import adds fourth. Neither the imports inside comments nor those that lead to a place
    // without a project may add anything.
    writeFiles(home, {
      "folder/package.json": {},
      "folder/index.ts": `
        // import { a } from "../private";
        /*
        import { b } from "../private";
        */
        import { a } from "../first";
        import "../ignored/index.ts";`,
      "folder/.env": "",
      "folder/run.log": "",
      "folder/empty/run.log": "",
      [`folder/src/${LONG_NAME}`]: `
        import { a } from "../second"; // A folder of the project.
        import { b } from "../../../outside";
        import { c } from "../../none";
        await import("../../fourth/index.ts");`,
      "fourth/package.json": {},
      "fourth/index.ts": "",
      "first/package.json": {},
      "first/index.ts": `export * from '../second/interface.ts';`,
      "second/package.json": {},
      "second/index.ts": "",
      "second/globals.d.ts": `/// <reference path="../third/globals.d.ts" />`,
      "second/.env.local": "",
      "third/package.json": {},
      "third/index.ts": `export * from "../first/index.ts";`,
      ...{ "folder/.workflowignore": "*.log", "first/.workflowignore": "", "second/x/y.ts": "" },
    });
    // Nothing has created the "out" folder, so the command has to make it.
    const args = ["pack", "demo", "--path", `${home}/folder`, "--output", output];
    const { stdout, stderr } = await orvanta(["workspace", ...args]);
    // The project has a .workflowignore, so the warning about missing ignore rules must not show
    // up in stderr.
    assert.deepEqual([JSON.parse(stdout), stderr], [{ archivePath: output }, ""]);
    // Removing the prefix turns the entry of the workflow folder itself into "", while
    // "./workspace/" is too short to match and stays. The project lies under the name given to the
    // command, not under "folder". Its own .env is packed, but second/.env.local is not, and
    // "empty" gets no entry because its only file is ignored.
    assert.deepEqual(
      listArchive(output).map((name) => name.replace("./workspace/workflow/", "")),
      [
        "./workspace/",
        "",
        "demo/",
        "demo/.env",
        "demo/.workflowignore",
        "demo/index.ts",
        "demo/package.json",
        "demo/src/",
        `demo/src/${LONG_NAME}`,
        "first/",
        "first/.workflowignore",
        "first/index.ts",
        "first/package.json",
        "fourth/",
        "fourth/index.ts",
        "fourth/package.json",
        "second/",
        "second/globals.d.ts",
        "second/index.ts",
        "second/package.json",
        "second/x/",
        "second/x/y.ts",
        "third/",
        "third/index.ts",
        "third/package.json",
      ],
    );
  });

  test("packs of the same second don't share an archive", async (t) => {
    if (!hasTar) return t.skip("there is no tar");
    const folder = writeFiles(createFolder(t), { "package.json": {}, "index.ts": "// Ünïcode" });
    const packs = createFolder(t);
    const env = { WORKFLOW_WORKSPACE_PACKS_DIR: packs };
    const pack = () => orvanta(["workspace", "pack", "@me/demo", "--path", folder], { env });
    const results = await Promise.all([pack(), pack(), pack(), pack()]);
    const archives = results.map(({ stdout }) => JSON.parse(stdout).archivePath as string);
    assert.equal(new Set(archives).size, 4);
    // Comparing with the whole folder also shows that no temporary file stays beside the four
    // archives.
    assert.deepEqual(archives.map((file) => path.basename(file)).sort(), readdirSync(packs).sort());
    for (const archive of archives) {
      assert.equal(listArchive(archive).length, 5, "one folder for the project, whatever its name");
      // It may hold the secrets of the project's environment.
      if (process.platform !== "win32") assert.equal(statSync(archive).mode & 0o777, 0o600);
    }
    // The count is in bytes, not characters: the comment in index.ts has 10 characters but takes
    // 12 bytes, as Ü and ï need two each, and "{}" adds 2, which makes 14.
    assert.match(
      results[0]!.stderr,
      /^Warning: .*\n\.gitignore is not used\. Files: 2; bytes: 14\.\n$/,
    );
  });

  test("what can't be packed leaves nothing behind", async (t) => {
    const home = createFolder(t);
    // An archive from before shows that a failed pack neither removes nor overwrites what it did
    // not make.
    const packs = writeFiles(createFolder(t), { "old.tgz": "old" });
    const project = (index: string) => ({ ...RULES, "package.json": {}, "index.ts": index });
    // The m flag is needed because the message ends with a line break, before which $ would not
    // match otherwise.
    const cases: [name: string, files: Record<string, unknown>, message: RegExp][] = [
      ["..", project(""), /^Invalid workflow file path "\.\."\.$/m],
      ["a", project(`from "../../secrets"`), /^Invalid workflow file path "\.\.\/\.\."\.$/m],
      [
        "b",
        project(`from "../none/x"`),
        /^Workflow "b" references local workflow "none", but .*none is missing package\.json\.$/m,
      ],
      [
        "c",
        { "package.json": [] },
        /^Workflow package ".*package\.json" must contain a JSON object\.$/m,
      ],
      ["d", {}, /^ENOENT: .*package\.json'$/m],
      [
        "e",
        { "package.json": {} },
        /^Workflow package must contain required upload path "index\.ts"\.$/m,
      ],
    ];
    // The parent of the project folders is a project too, so the name ".." points at something
    // real that the command could pack or damage.
    writeFiles(home, { "package.json": {}, "index.ts": "" });
    await Promise.all(
      cases.map(async ([name, files, message], index) => {
        // Each case has its own project folder because all of them run at the same time; only the
        // packs folder is shared.
        const folder = writeFiles(path.join(home, `project-${index}`), { "x.log": "", ...files });
        const env = { WORKFLOW_WORKSPACE_PACKS_DIR: packs };
        const result = await orvanta(["workspace", "pack", name, "--path", folder], { env });
        assert.match(result.stderr, message);
        assert.deepEqual([result.exitCode, result.stdout], [1, ""]);
      }),
    );
    // This can only be checked once every case is done, since they all use this folder.
    assert.deepEqual(readdirSync(packs), ["old.tgz"]);
    assert.equal(existsSync(path.join(home, "package.json")), true);
    assert.equal(readFileSync(path.join(packs, "old.tgz"), "utf8"), "old");
  });
});
