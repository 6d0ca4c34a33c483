/** A small project group as a server delivers it. */
import { hashWorkflowSourceFiles, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import { workflowFiles } from "../home.testing.ts";
import type { ServerProjectGroup, ServerProjectGroupMember } from "../types.ts";

/**
 * Both ids have the form of a UUID because the checks refuse others, such as "board".
 */
export const BOARD_ID = "00000000-0000-4000-8000-00000000000a";
export const SOURCE_ID = "00000000-0000-4000-8000-00000000000b";

/**
 * Goes into both the board's data sources and the group's lock, which have to agree. Changing only
 * one of them, even just the order of `keyPrefixes`, makes the group invalid.
 */
const SOURCE = { kind: "workflow-kv" as const, projectId: SOURCE_ID, keyPrefixes: ["a", "b"] };

/**
 * Computes the hash from exactly the files given, so a member with unusual files still passes the
 * hash check and reaches the check a test is after.
 */
export function createMember(
  member: Pick<ServerProjectGroupMember, "projectId" | "role">,
  files: Record<string, string>,
): ServerProjectGroupMember {
  const sources: WorkflowSourceFile[] = Object.entries(files).map(([path, content]) => ({
    path,
    content,
  }));
  return {
    ...member,
    projectName: `The ${member.role}`,
    version: "1.0.0",
    sourceHash: hashWorkflowSourceFiles(sources),
    files: sources,
  };
}

/**
 * The given files come last and replace those of the same path, so a test can swap the whole
 * "package.json" or just add a file.
 */
export function createBoard(files: Record<string, string> = {}): ServerProjectGroupMember {
  const dataSources = [{ id: "numbers", ...SOURCE }];
  const orvanta = { projectType: "kanban", kanban: { dataSources } };
  const packageJson = { id: BOARD_ID, name: "Board", version: "1.0.0", orvanta };
  return createMember(
    { projectId: BOARD_ID, role: "root" },
    { "package.json": JSON.stringify(packageJson), "index.html": "<h1>Board</h1>", ...files },
  );
}

export function createSource(files: Record<string, string> = {}): ServerProjectGroupMember {
  return createMember(
    { projectId: SOURCE_ID, role: "dependency" },
    { ...workflowFiles({ id: SOURCE_ID }), ...files },
  );
}

/** A board that reads the data of one workflow. */
export function createTestGroup(change: Partial<ServerProjectGroup> = {}): ServerProjectGroup {
  // The lock is pinned to this untouched source. Passing other `projects` in `change` does not
  // update it.
  const source = createSource();
  const { version, sourceHash } = source;
  return {
    mode: "download",
    rootProjectId: BOARD_ID,
    rootVersion: "1.0.0",
    serverUrl: "https://server.example/",
    targetDirectoryName: "board",
    displayName: " My board ",
    projects: [createBoard(), source],
    dependencies: [{ sourceId: "numbers", ...SOURCE, delivery: "included", version, sourceHash }],
    ...change,
  };
}
