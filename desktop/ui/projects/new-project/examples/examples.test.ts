/*
 * Checks the example catalog from end to end: each example is turned into files, created as a
 * project in a test application, inspected with the CLI and, unless it is a board, run. Tests that
 * come with an example are run as well. The remaining cases compare what the boards share and
 * check how a name is written into each kind of file. Examples are read from disk here, through
 * the same parameter that the dialog fills with bundled texts.
 */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { startTestApplication } from "@orvanta/testing/application";
import { canLink } from "@orvanta/testing/folders";
import { orvanta } from "../../../../../cli/orvanta-process.testing.ts";
import { BOARD_PATHS, PROJECT_EXAMPLES } from "./catalog.ts";
import { createProjectExampleFiles } from "./create-files.ts";
import { escapeHtml, replaceProjectName, serializeInlineScriptString } from "./project-name.ts";

initI18n({ preference: "en" });

const EXAMPLES = path.resolve(import.meta.dirname, "../../../../../examples");
const readText = (file: string) => readFileSync(path.join(EXAMPLES, file), "utf8");
/**
 * `$&` and `$$` have a meaning in replacement strings and the apostrophe has one in scripts, so a
 * careless replacement would alter the name or break a file.
 */
const project = {
  name: "$& it's 100% 看板 $$",
  colors: { iconColor: "#ffffff", iconBackgroundColor: "#000000" },
  coreVersion: "9.8.7",
};

/** What each prints, but for boards, which are not run. */
const PRINTED: Record<string, string> = {
  "workflow-hello": "Hello\n",
  "conversation-round-output": "第 1 轮输出\n",
};

test("every example becomes a project that runs and passes its tests, whatever it is called", async (t) => {
  const { call } = await startTestApplication(t);
  for (const example of PROJECT_EXAMPLES) {
    const { id, projectType } = example;
    const files = createProjectExampleFiles(example, project, readText);
    // The id tells the created projects apart, as they all share `project.name`. The application
    // must report this display name, although the files carry the shorter one.
    const displayName = `${project.name} ${id}`;
    const created = await call("createLocalProjectFromFiles", { displayName, files });
    const { folderPath, appCard } = created.project;
    assert.partialDeepStrictEqual(created.project, { name: displayName, projectType });
    assert.partialDeepStrictEqual(appCard, project.colors);
    const { devDependencies } = JSON.parse(readFileSync(`${folderPath}/package.json`, "utf8"));
    assert.deepEqual(devDependencies, { "@orvanta/cli": "9.8.7", orvanta: "9.8.7" });
    // npm installs nothing in a project that names packages which no registry has.
    const hasOwnPackages = existsSync(`${folderPath}/node_modules/@orvanta/cli/package.json`);
    // Compared only where links can be made. Boards are expected to have no such package.
    if (canLink) assert.equal(hasOwnPackages, projectType !== "kanban");
    // The folder name is the placeholder in the files, so finding it here means that a spot was
    // not renamed.
    assert.ok(!files.some(({ content }) => content.includes(example.folder)), id);

    const cwd = folderPath;
    const inspected = await orvanta(["structure", "."], { cwd });
    assert.equal(inspected.exitCode, 0, inspected.stderr);
    if (projectType !== "kanban") {
      const args = projectType === "conversation" ? ["--", "--message", "Hi"] : [];
      const { stdout, stderr } = await orvanta(["run", ".", ...args], { cwd });
      assert.equal(stdout, PRINTED[id], stderr);
    }
    if (!existsSync(path.join(cwd, "tests"))) continue;
    // PATH alone is passed on. An inherited NODE_TEST_CONTEXT would make the child runner take
    // itself for a part of this test run.
    const env = { PATH: process.env["PATH"] };
    const tested = spawnSync(process.execPath, ["--test", "tests/*.test.mjs"], { cwd, env });
    assert.equal(tested.status, 0, String(tested.stdout));
  }
});

test("both boards are one program", () => {
  const boards = PROJECT_EXAMPLES.filter(({ projectType }) => projectType === "kanban");
  // Both boards get the same project name in place of their different folder names, so any
  // difference left lies in the shared files themselves.
  const [first, second] = boards.map((board) =>
    createProjectExampleFiles(board, project, readText).filter(({ path }) =>
      BOARD_PATHS.includes(path),
    ),
  );
  assert.deepEqual(first, second);
});

test("a name stays a name in every kind of file", () => {
  // Contains the placeholder `old`, so a second pass over the result would replace it again. The
  // quotes, `</script>` and `$&` each matter in a different kind of file or step.
  const name = `"</script>" & $&'old`;
  const put = (file: string) =>
    replaceProjectName(file, `<i>old</i> "old"`, { placeholder: "old", name });
  const quoted = JSON.stringify(name);
  // In a page, the bare name is escaped as HTML and the quoted one becomes a script string.
  assert.equal(
    put("index.html"),
    `<i>${escapeHtml(name)}</i> ${serializeInlineScriptString(name)}`,
  );
  assert.equal(put("index.ts"), `<i>${name}</i> ${quoted}`);
  assert.equal(put("README.md"), `<i>${name}</i> "${name}"`);
  assert.equal(escapeHtml(name), "&quot;&lt;/script&gt;&quot; &amp; $&amp;&#39;old");
  assert.equal(
    serializeInlineScriptString("</b>&\u2028\u2029"),
    String.raw`"\u003c/b\u003e\u0026\u2028\u2029"`,
  );
});
