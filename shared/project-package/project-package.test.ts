/*
 * Pins down how a package.json and the scripts beside it become project metadata, down to the
 * exact error texts. Plain records go straight to validatePackageJson, while source texts first
 * pass through readRuntimeSourceFacts, whose facts are then handed in as an option. No real syntax
 * tree is built: the inspector is a stub that either fails the test when called or returns a
 * prepared answer. That makes it visible when the text patterns settle a question alone and when
 * the inspector has the last word.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  containsWorkflowExecutorDeclaration,
  listRequiredPackageDependencyNames,
  packageNamePathParts,
  readPackageMetadataFromFiles,
  readRuntimeSourceFacts,
  validatePackageJson,
  type InspectProjectTypeSources,
} from "./index.ts";

/**
 * Tests spread this record and override single fields. Its version fits x.y.z only once trimmed,
 * and its id is no UUID, so it has to pass by WORKFLOW_ID_PATTERN.
 */
const PACKAGE = { id: " a.b_1 ", name: " Demo ", version: " 1.2.3 " };

/** For sources that must be understood without a syntax tree. */
const neverInspect: InspectProjectTypeSources = () => assert.fail("needed a syntax tree");

test("a package is read trimmed, whatever its card holds", () => {
  const orvanta = { projectCard: { kind: "workflow", icon: "bot" } };
  const metadata = validatePackageJson({ ...PACKAGE, orvanta }, undefined);
  assert.equal(metadata.packageId, "a.b_1");
  assert.equal(metadata.name, "Demo");
  assert.equal(metadata.version, "1.2.3");
  assert.equal(metadata.appCard.icon, "bot");
  assert.equal(metadata.requiresLogin, false);
  // A blank id trims to nothing and an undefined one takes the default "", so without a fallback
  // both end as null, the only value that an expected null admits.
  for (const id of [" ", undefined]) {
    assert.equal(validatePackageJson({ ...PACKAGE, id }, null).packageId, null);
  }
});

test("a bad package is refused by its first fault", () => {
  // Several rows hold more than one fault, which fixes the order of the checks. The id "a b" is
  // malformed, yet the missing name is told first, because the form of the id is checked after
  // name and version are read. An empty id in turn is told before the version "1". An id of null
  // is not replaced by the destructuring default, which covers undefined alone.
  const cases: [unknown, string | null | undefined, string][] = [
    [[], undefined, "Workflow package.json root must be an object."],
    [{ id: null }, undefined, 'Workflow package field "id" must be a string.'],
    [{ id: "a b" }, undefined, 'Workflow package.json must include string "name".'],
    [{ id: "", name: "x" }, "a", 'Workflow package.json must include string "version".'],
    [{ ...PACKAGE, id: "", version: "1" }, "a", "Workflow package id must not be empty."],
    [{ ...PACKAGE, id: "a b" }, "a", 'Invalid workflow package id "a b". Expected a UUID.'],
    [PACKAGE, "A.B_1", 'Workflow package id "a.b_1" does not match imported id "A.B_1".'],
    [PACKAGE, null, 'Workflow package id "a.b_1" does not match imported id "".'],
    [
      { ...PACKAGE, version: "v1.2.3" },
      undefined,
      'Workflow package version "v1.2.3" must use x.y.z format.',
    ],
    [
      { ...PACKAGE, orvanta: { projectInfo: null } },
      undefined,
      "orvanta.projectInfo must be an object.",
    ],
  ];
  for (const [packageJson, expectedId, message] of cases) {
    assert.throws(() => validatePackageJson(packageJson, expectedId), { message });
  }
});

test("the project type comes from what is trusted, declared, on record or likely", async () => {
  const typeOf = async (content: string, options = {}, orvanta = {}) => {
    // With neverInspect, each text here has to be settled by the patterns alone.
    const sourceFacts = await readRuntimeSourceFacts([{ path: "index.ts", content }], neverInspect);
    return validatePackageJson({ ...PACKAGE, orvanta }, undefined, { sourceFacts, ...options })
      .projectType;
  };
  const declared = 'workflow.defineExecutor({ projectType: "conversation" })';
  const onRecord = { fallbackProjectType: "conversation" };
  assert.equal(await typeOf(declared, { trustedProjectType: "workflow" }), "workflow");
  assert.equal(await typeOf(declared, {}, { projectType: "kanban" }), "kanban");
  // The type in the source beats the one on record.
  assert.equal(await typeOf(declared, { fallbackProjectType: "workflow" }), "conversation");
  // The text alone would be guessed as "workflow" because of "entrypoints:", but a type on record
  // goes before a guess.
  assert.equal(await typeOf("entrypoints: []", onRecord), "conversation");
  // A board is no executor type, so this fallback is passed over and the guess decides.
  assert.equal(await typeOf("entrypoints: []", { fallbackProjectType: "kanban" }), "workflow");
  assert.equal(await typeOf("createInput()"), "conversation");
  assert.equal(await typeOf(""), "workflow");
});

test("a syntax tree is asked only where the text leaves a choice", async () => {
  const read = async (content: string, answer?: "workflow" | "conversation") => {
    // Tells an answer that came from the text apart from one for which the stub was asked.
    let inspected = false;
    const { declaredProjectType } = await readRuntimeSourceFacts(
      [{ path: "index.ts", content }],
      () => {
        inspected = true;
        return { projectType: answer, violations: [] };
      },
    );
    return [declaredProjectType, inspected];
  };
  const executor = 'workflow.defineExecutor({ projectType: "workflow" });';
  assert.deepEqual(await read(executor), ["workflow", false]);
  assert.deepEqual(await read('const projectType = "workflow";'), ["workflow", false]);
  // Two types are written but only one is assigned, so the stub is asked. It finds nothing in
  // either round, and the single assigned type holds.
  assert.deepEqual(await read(`${executor} const kind = "conversation";`), ["workflow", true]);
  // The pattern also matches inside the comment, so two types count as assigned and only the
  // inspector can decide.
  assert.deepEqual(await read(`${executor} // projectType: 'conversation'`, "workflow"), [
    "workflow",
    true,
  ]);
  // A type in backticks counts as written but not as assigned, which leaves the choice to the
  // inspector.
  assert.deepEqual(await read("defineWorkflowExecutor({ projectType: `workflow` })", "workflow"), [
    "workflow",
    true,
  ]);
});

test("an older copy has no say in the project type", async () => {
  const files = ["conversation", "workflow"].map((type, index) => ({
    path: ["index.ts", "old/index.ts"][index]!,
    content: `workflow.defineExecutor({ projectType: "${type}" });`,
  }));
  // Answers only when given a single source, which is the round with index.ts alone. Asking about
  // both files at once would give no type, and the two assigned types would cancel each other out.
  const { declaredProjectType } = await readRuntimeSourceFacts(files, (sources) => ({
    projectType: sources.length === 1 ? "conversation" : undefined,
    violations: [],
  }));
  assert.equal(declaredProjectType, "conversation");
});

test("an executor counts only where it is called", async () => {
  const missing = { violations: [{ message: "missing" }] };
  // Gives the empty text the plain "missing" objection and lays the prepared answer over it for
  // any other text.
  const contains = (content: string, answer: object) =>
    containsWorkflowExecutorDeclaration({ path: "index.ts", content }, ([source]) =>
      source?.sourceText === "" ? missing : { ...missing, ...answer },
    );
  // The name of an executor call does not occur, so the result is false before the stub could
  // answer "workflow".
  assert.equal(await contains("workflow.run()", { projectType: "workflow" }), false);
  // The name passes the text check, but the objection equals that of an empty source.
  assert.equal(await contains("// defineWorkflowExecutor", {}), false);
  assert.equal(await contains("defineWorkflowExecutor()", { projectType: "workflow" }), true);
  const faulty = { violations: [{ message: "not static" }] };
  // "not static" differs from "missing", so an executor is there, though a faulty one.
  assert.equal(await contains("defineWorkflowExecutor()", faulty), true);
});

test("a set of files must hold what its project type needs", async () => {
  const read = (files: Record<string, string>) =>
    readPackageMetadataFromFiles(
      Object.entries(files).map(([path, content]) => ({ path, content })),
      undefined,
      neverInspect,
    );
  const kanban = JSON.stringify({
    ...PACKAGE,
    orvanta: { projectType: "kanban", kanban: { artifactDir: "dist" } },
  });
  // A package.json in a subfolder does not count. A board needs the index.html of its artifactDir
  // instead of index.ts, and the last row gets past that check with a backslash path, to fail on
  // its manifest.
  const cases: [Record<string, string>, string][] = [
    [{ "sub/package.json": "" }, "Workflow package must contain package.json."],
    [{ "package.json": "{" }, "Workflow package.json is invalid JSON."],
    [{ "package.json": JSON.stringify(PACKAGE) }, "Workflow package must contain index.ts."],
    [{ "package.json": kanban }, "Kanban package must contain dist/index.html."],
    [
      { "package.json": kanban, "dist\\index.html": "", "kanban.json": "" },
      "kanban.json must contain valid JSON.",
    ],
  ];
  for (const [files, message] of cases) {
    await assert.rejects(read(files), { message });
  }

  // Spaces around the dot and before the bracket still make a call.
  const login = "await workflow . getServerLLMCredentials ()";
  const files = { "package.json": JSON.stringify(PACKAGE), "index.ts": "" };
  assert.equal((await read({ ...files, "src/a.ts": login })).requiresLogin, true);
  assert.equal((await read({ ...files, "src/a.test.ts": login })).requiresLogin, false);
  assert.equal(
    (await read({ "package.json": kanban, "dist/index.html": login })).requiresLogin,
    false,
  );
});

test("required packages are the dependencies and the peers that are not optional", () => {
  // Here "a" is listed twice but returned once, "d" is only a development dependency, and "e"
  // stays required because its optional flag is the string "true", not the boolean.
  const names = listRequiredPackageDependencyNames({
    dependencies: { c: "1", a: "1" },
    devDependencies: { d: "1" },
    peerDependencies: { a: "1", b: "1", e: "1" },
    peerDependenciesMeta: { b: { optional: true }, e: { optional: "true" } },
  });
  assert.deepEqual(names, ["a", "c", "e"]);
  assert.deepEqual(packageNamePathParts("@scope/tool"), ["@scope", "tool"]);
  for (const name of ["../tool", "a/b", "@scope", ".", "@a/../b"]) {
    assert.equal(packageNamePathParts(name), null);
  }
});
