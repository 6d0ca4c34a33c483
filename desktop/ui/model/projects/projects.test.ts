/*
 * Checks the project model through its index: merging both sides, labels, failed lists, answers of
 * the command-line tool, structures and tool permissions. Two builders make small local and server
 * entries whose names and types differ, so that a result shows which side it came from. Expected
 * messages are written out in English, which is why the language is set before the tests.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { i18n, initI18n, OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { getWorkflowProjectTypeDefinition } from "@orvanta/shared/project-types";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import {
  createProjectAppCardDraft,
  isWorkflowMissingResponse,
  listLocalProjectsForStore,
  listProjectPlatformLabels,
  mergeProjectSummaries,
  normalizeLocalWorkflowStructure,
  parseLastJsonObject,
  parseOrvantaCliResponse,
  projectUsesExecutor,
  resolveWorkflowToolPermissionPolicies,
  selectProjectSummarySource,
  type ServerWorkflowSummary,
} from "./index.ts";

initI18n({ preference: "en" });

const local = (id: string, updatedAt: string, fields: object = {}) =>
  ({
    id,
    name: `${id} here`,
    projectType: "workflow",
    updatedAt,
    ...fields,
  }) as LocalProjectSummary;
/**
 * The server entry has a version under versions but none under onlineVersions, so the empty
 * versions expected of the merged project can't be the former list.
 */
const server = (id: string, fields: object = {}) =>
  ({
    id,
    name: `${id} there`,
    projectType: "kanban",
    hasDraft: true,
    latest: "1.0.0",
    versions: [{ version: "0.9.0" }],
    onlineVersions: [],
    nextVersion: "1.0.1",
    ...fields,
  }) as unknown as ServerWorkflowSummary;

test("a project on both sides is listed once, by its local name and time", () => {
  // Both lists are out of order on purpose: c comes first for its later time, a and b tie and go
  // by name, and the projects known only to the server follow.
  const localProjects = [local("b", "1"), local("a", "1"), local("c", "2")];
  const serverWorkflows = [server("z"), server("a"), server("y")];
  const projects = mergeProjectSummaries({ localProjects, serverWorkflows });
  assert.deepEqual(
    projects.map(({ name }) => name),
    ["c here", "a here", "b here", "y there", "z there"],
  );
  const both = projects[1]!;
  assert.deepEqual(
    [both.nextVersion, both.versions, both.projectType, both.updatedAt],
    ["1.0.1", [], "workflow", "1"],
  );
  // The first project is c, which has no server side to select.
  assert.equal(selectProjectSummarySource(projects[0]!, "server"), undefined);
  const runs = (id: string, source: "local" | "server") =>
    projectUsesExecutor(projects, id, source);
  // The same project answers by the side asked: its local type is "workflow", its server type
  // "kanban". An id that is not in the list counts as using the executor.
  assert.deepEqual(
    [runs("a", "local"), runs("a", "server"), runs("?", "server")],
    [true, false, true],
  );
});

test("a project of a type that only a newer server knows is shown, under the name of the type", () => {
  const projectType = "dashboard" as never;
  const [project] = mergeProjectSummaries({
    localProjects: [],
    serverWorkflows: [server("a", { projectType })],
  });
  assert.equal(
    i18n.t(getWorkflowProjectTypeDefinition(project!.projectType).labelKey),
    "dashboard",
  );
  // The label keeps the unknown type's own name, but the card falls back to the workflow icon.
  assert.equal(createProjectAppCardDraft(project!).icon, "workflow");
});

test("only a project for several platforms names them, also those that nobody knows yet", () => {
  // "toaster" has no definition, so its label is the bare id. The same platforms give no labels in
  // the first case, where "multiplatform" is not declared.
  const specific = { mode: "specific", platforms: ["windows", "toaster"] };
  const cases: [declarations: string[], platformSupport: object, labels: string[]][] = [
    [["multilingual"], specific, []],
    [["multiplatform"], specific, ["windows", "toaster"]],
    [["multiplatform"], { mode: "agnostic" }, ["agnostic"]],
  ];
  for (const [declarations, platformSupport, labels] of cases) {
    const projectInfo = { localizedNames: {}, declarations, platformSupport };
    const localProjects = [local("a", "1", { projectInfo })];
    const [project] = mergeProjectSummaries({ localProjects, serverWorkflows: [] });
    assert.deepEqual(
      listProjectPlatformLabels(project!).map(({ id }) => id),
      labels,
    );
  }
});

test("a list that can't be read is empty and says why", async () => {
  const diskFull = new OrvantaLocalizedError("ENOSPC", { namespace: "desktop", key: "diskFull" });
  const listLocalProjects = () => Promise.reject(diskFull);
  assert.deepEqual(await listLocalProjectsForStore({ listLocalProjects }), {
    localProjects: [],
    hydrated: false,
    error: "The disk is full. Free some space, then try again.",
  });
  // Without a bridge there is nothing to read, so the empty list counts as known, unlike the one
  // after a failure.
  assert.equal((await listLocalProjectsForStore(undefined)).hydrated, true);
});

describe("answers of the command-line tool", () => {
  const answer = { errCode: 0, errMessage: "", data: { files: [{ path: "{}" }] } };
  // The search goes backwards from the last opening brace: the one inside the path text and those
  // of the inner objects fail to parse to the end, then the outermost succeeds. The brace after
  // "packing" is never tried.
  const printed = `packing { ...\n${JSON.stringify(answer, null, 2)}\n`;
  // A failing exit overrules an answer that claims success, but an answer with its own error code
  // stands. Exit 0 without an answer becomes -1, as 0 would read as success. Text after the
  // object, such as "bye", means that there is no answer.
  const cases: [exitCode: number, stdout: string, stderr: string, expected: object][] = [
    [0, printed, "", answer],
    [1, printed, " broken ", { errCode: 1, errMessage: "broken" }],
    [1, printed, "", { errCode: 1, errMessage: "Orvanta CLI exited with 1." }],
    [1, '{"errCode":403,"errMessage":"no"}', "", { errCode: 403, errMessage: "no" }],
    [0, " hello ", "", { errCode: -1, errMessage: "hello" }],
    [2, `${printed}bye`, "", { errCode: 2, errMessage: `${printed}bye`.trim() }],
  ];
  for (const [exitCode, stdout, stderr, expected] of cases) {
    test(`exit ${exitCode}, ${JSON.stringify(stdout.slice(-12))}, "${stderr}"`, () =>
      assert.deepEqual(parseOrvantaCliResponse({ exitCode, stdout, stderr }), expected));
  }

  test("a text without an object ends the search", () => {
    // The first and last texts don't end in a closing brace, the second has no opening one, and
    // the third has one too many to parse.
    assert.deepEqual(["{ {", "}", "{}}", ""].map(parseLastJsonObject), Array(4).fill(undefined));
    const missing = { errCode: 404, errMessage: 'Workflow "p" does not exist.\n' };
    assert.deepEqual(
      ["p", "q"].map((id) => isWorkflowMissingResponse(missing, id)),
      [true, false],
    );
  });
});

test("a structure without an owner gets one; the answer of a failed inspection is none", () => {
  const structure = { projectType: "workflow", workflow: {}, definitions: {}, diagnostics: {} };
  const complete = { ...structure, entrypoints: [] };
  const result = normalizeLocalWorkflowStructure("p", "P", complete);
  assert.deepEqual([result?.resolvedTarget, result?.structure], ["dev", complete]);
  // Strict equality here means the same object: a structure that already has its owner is handed
  // back, not copied.
  assert.equal(normalizeLocalWorkflowStructure("p", "P", result), result);
  assert.equal(normalizeLocalWorkflowStructure("p", "P", structure), null);
});

test("a tool is allowed as the user chose, else as it is declared", () => {
  // The two tools named rm make one row once the blanks are trimmed, and the declared false holds
  // because the user's policy sets only autoApprove. "no" is not a boolean, so ls stays enabled,
  // and the policy for the undeclared "gone" adds no row.
  const tools = [{ name: " rm ", enabled: false }, { name: "rm" }, { name: "ls", label: " " }];
  const policies = { rm: { autoApprove: true }, ls: { enabled: "no" as never }, gone: {} };
  assert.deepEqual(
    resolveWorkflowToolPermissionPolicies(tools, policies).map((row) => [
      row.name,
      row.label,
      row.enabled,
      row.autoApprove,
    ]),
    [
      ["rm", undefined, false, true],
      ["ls", undefined, true, false],
    ],
  );
});
