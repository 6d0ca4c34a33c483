/*
 * Tells, for each project whose data a board reads, whether it exists, whether the board may read
 * its data and whether there is any yet. The locks come from the board's version that `target`
 * names, or from its draft. They are looked up side by side, and the answers keep the order of the
 * locks.
 */
import path from "node:path";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import type { Endpoint } from "../endpoint.ts";
import { readDependencyLocks } from "../projects/dependencies.ts";
import { hasProject, readProject, resolveTarget } from "../projects/store.ts";
import type { ServerState } from "../state.ts";

/** The projects whose data a board reads, and what the account may do with them. */
export const readProjectDependencies: Endpoint = async ({ params, query, state }) => {
  const { workflowId = "" } = params;
  const locks = readDependencyLocks(
    resolveTarget(state, workflowId, query.get("target") ?? "draft"),
  );
  const describe = (lock: WorkflowProjectDependencyLock) =>
    describeDependency(state, workflowId, lock);
  return { dependencies: await Promise.all(locks.map(describe)) };
};

async function describeDependency(
  state: ServerState,
  readerId: string,
  dependency: WorkflowProjectDependencyLock,
) {
  const { projectId, keyPrefixes } = dependency;
  // A lock can outlast its project, and this answer keeps the rest of the list readable.
  if (!hasProject(state, projectId)) {
    return { dependency, projectAvailable: false, dataAuthorized: false, dataInitialized: false };
  }
  const { name, versions, dataSourceGrants } = readProject(state, projectId);
  // Grants lie with the project that provides the data, under the reader's id. All prefixes must
  // be among them: with "a" granted, a lock on "a" and "b" is not authorized.
  const granted = dataSourceGrants[readerId] ?? [];
  const { listLocalWorkflowKVEntries } = await import("orvanta");
  const rootDir = path.join(state.dataDir, "values");
  const { total } = await listLocalWorkflowKVEntries({ workflowName: projectId, rootDir });
  return {
    dependency,
    projectName: name,
    projectAvailable: true,
    sourceDownloadAllowed: versions.length > 0,
    dataGrantManageAllowed: true,
    dataAuthorized: keyPrefixes.every((prefix) => granted.includes(prefix)),
    dataInitialized: total > 0,
  };
}
