/*
 * Builds upload plans from real temporary folders and asks the rule matcher directly about bare
 * path strings. A plan lists the files to send, the paths that rules kept out and the total size,
 * or it rejects with a message that names the offending path. The folder tests therefore compare
 * whole lists and whole messages, while the matcher tests pin down which rule decides. Tests that
 * need links or names differing only by case end early where the file system has none.
 */
import assert from "node:assert/strict";
import { readdir, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import { createWorkflowUploadMatcher, createWorkflowUploadPlan } from "./index.ts";

/**
 * The least that a workflow project needs: without either file the plan is refused. Tests spread
 * it first, so that a later "package.json" of their own replaces this one.
 */
const WORKFLOW = { "package.json": "{}", "index.ts": "" };

test("without rules everything but installed packages, histories and half-written files is uploaded", async (context) => {
  if (!canLink) return context.skip();
  // Here `library/.git` is a file and the other `.git` a folder, and one rule without a slash must
  // catch both. The ignore file of git has no say: its "*" would otherwise leave nothing to
  // upload.
  const folder = createTemporaryFolder(context, {
    ...WORKFLOW,
    ".env": "A=1",
    [`.env.${crypto.randomUUID()}.tmp`]: "A=2",
    "node_modules/a/index.js": "x",
    ".venv/pyvenv.cfg": "x",
    "venv/pyvenv.cfg": "x",
    ".git/config": "[core]",
    "library/.git": "gitdir: ../.git/modules/library",
    ".gitignore": "*",
  });
  // Links are refused where no rule keeps them out, so the plan succeeds only if those in ignored
  // folders are passed over.
  await symlink("a/index.js", path.join(folder, "node_modules", "command"));
  await symlink("pyvenv.cfg", path.join(folder, ".venv", "python"));
  const plan = await createWorkflowUploadPlan(folder);
  assert.deepEqual(
    plan.files.map((file) => file.path),
    [".env", ".gitignore", "index.ts", "package.json"],
  );
  // Three bytes of `.env`, one of `.gitignore`, two of `package.json` and none of `index.ts`.
  assert.equal(plan.totalBytes, 6);
  assert.equal(plan.workflowIgnorePresent || plan.workflowIgnoreConfigured, false);

  // A project's rules come after the standard ones, so a negation can bring back even these
  // folders.
  const matcher = createWorkflowUploadMatcher("!node_modules/\n!.git");
  assert.equal(matcher.ignores("node_modules/a/index.js"), false);
  assert.equal(matcher.ignores(".git/config"), false);
});

test("rules keep files and whole directories out", async (context) => {
  const folder = createTemporaryFolder(context, {
    ...WORKFLOW,
    ".workflowignore": "# rules\r\n*.LOG\r\nout/\r\n!out/keep.txt\r\n.workflowignore\r\n",
    "a.log": "",
    "out/keep.txt": "",
    "out/Keep.txt": "",
    "src/b.ts": "b",
  });
  const plan = await createWorkflowUploadPlan(folder);
  // "*.LOG" catches `a.log` because rules ignore case. `out/` stands as one entry: a negation
  // can't bring back a file whose folder is kept out, and the two names in it that differ only by
  // case raise no conflict. The ignore file itself is uploaded although it names itself.
  assert.deepEqual(plan.ignoredPaths, ["a.log", "out/"]);
  assert.equal(plan.workflowIgnoreConfigured, true);
  assert.deepEqual(
    plan.files.map((file) => file.path),
    [".workflowignore", "index.ts", "package.json", "src/b.ts"],
  );
});

test("the deciding rule is the last one that changed something", () => {
  const matcher = createWorkflowUploadMatcher("*.ts\n!index.ts\na.ts\nb/");
  // "*.ts" keeps it out and "!index.ts" brings it back, so no rule is left to name.
  assert.equal(matcher.explain("index.ts"), undefined);
  // The later "a.ts" matches too but changes nothing, so the earlier rule stays the answer.
  assert.equal(matcher.explain("./a.ts"), "*.ts");
  assert.equal(matcher.explain("b/c.md"), "b/");
  // "b/" matches directories only, and a bare path counts as one only when the option says so.
  assert.equal(matcher.explain("b"), undefined);
  assert.equal(matcher.explain("b", { directory: true }), "b/");
});

test("a folder that the server could not take is refused", async (context) => {
  const kanban = JSON.stringify({
    orvanta: { projectType: "kanban", kanban: { artifactDir: "dist" } },
  });
  // In the encoding case the first byte becomes 0xff, which no UTF-8 text contains. In the last
  // case "!package.json" brings back one required file, so the refusal must name the other,
  // `kanban.json`.
  const cases: [Record<string, string | Uint8Array>, string][] = [
    [{ "index.ts": "" }, "Workflow package must contain package.json."],
    [{ "package.json": "{}" }, 'Workflow package must contain required upload path "index.ts".'],
    [{ ...WORKFLOW, "package.json": "{" }, "Workflow package.json is invalid JSON."],
    [
      { ...WORKFLOW, "package.json": Buffer.from("{}", "utf16le").fill(0xff, 0, 1) },
      "Workflow package.json must be a UTF-8 text file.",
    ],
    [
      { ...WORKFLOW, ".workflowignore": "*" },
      'Required upload path "package.json" is excluded by .workflowignore by rule "*".',
    ],
    [{ ...WORKFLOW, ".workflowignore/x": "" }, ".workflowignore must be a regular file."],
    [
      { "package.json": kanban, "index.html": "" },
      'Workflow package must contain required upload path "dist/index.html".',
    ],
    [
      {
        "package.json": kanban,
        "dist/index.html": "",
        "kanban.json": "",
        ".workflowignore": "*.json\n!package.json",
      },
      'Required upload path "kanban.json" is excluded by .workflowignore by rule "*.json".',
    ],
  ];
  for (const [files, message] of cases) {
    const folder = createTemporaryFolder(context, files);
    await assert.rejects(createWorkflowUploadPlan(folder), { message });
  }

  // `JSON.parse` refuses a leading byte order mark, so this plan succeeds only if the mark is
  // dropped before parsing.
  const withBom = createTemporaryFolder(context, { ...WORKFLOW, "package.json": "\ufeff{}" });
  await createWorkflowUploadPlan(withBom);
});

test("a link is refused unless a rule names it as a file or a folder", async (context) => {
  if (!canLink) return context.skip();
  const folder = createTemporaryFolder(context, { ...WORKFLOW, ".workflowignore": "*.csv\ndata/" });
  // The target doesn't exist, so following the link could not show a folder; "data/" must match it
  // by name all the same.
  await symlink("elsewhere", path.join(folder, "data"));
  await symlink("index.ts", path.join(folder, "a.csv"));
  const { files } = await createWorkflowUploadPlan(folder);
  assert.deepEqual(
    files.map((file) => file.path),
    [".workflowignore", "index.ts", "package.json"],
  );

  // Its target is a regular file that is uploaded itself, and still the link is refused, because
  // no rule names it.
  await symlink("index.ts", path.join(folder, "link"));
  await assert.rejects(createWorkflowUploadPlan(folder), {
    message: 'Workflow upload path "link" must be a regular file or directory.',
  });
});

test("names that differ only by case are refused even when a rule names them", async (context) => {
  const colliding = createTemporaryFolder(context, { ...WORKFLOW, ".workflowignore": "a*" });
  await writeFile(path.join(colliding, "a1"), "");
  await writeFile(path.join(colliding, "A1"), "");
  // On a case-insensitive file system the second write hits the first file, which leaves one name
  // and nothing to test.
  if ((await readdir(colliding)).filter((name) => /^a1$/i.test(name)).length < 2) return;
  // Either name may come first, as the order in which a folder is listed isn't fixed.
  await assert.rejects(
    createWorkflowUploadPlan(colliding),
    /^Error: Workflow upload paths "(a1|A1)" and "(a1|A1)" conflict on a case-insensitive/,
  );
});
