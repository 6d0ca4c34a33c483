/*
 * Hands out the sources of a project's version, alone, as an inspected structure, or together with
 * the projects that a board was published with. Each way goes through resolveTarget, which turns a
 * target such as "latest" or "draft" into a folder and, if there is one, a release. Without a
 * target, "latest" is taken.
 */
import { hashWorkflowSourceFiles } from "@orvanta/shared/source-files";
import type { Endpoint, EndpointRequest } from "../endpoint.ts";
import { readDependencyLocks } from "../projects/dependencies.ts";
import { readSourceFiles } from "../projects/source-files.ts";
import { resolveTarget } from "../projects/store.ts";
import type { ServerState } from "../state.ts";

/**
 * Sizes count the bytes that the content stands for, not its characters: "QUJD" in base64 is 3
 * bytes.
 */
export const readWorkflowFiles: Endpoint = (request) => {
  const { folder, version } = readVersion(request);
  return {
    ...version,
    files: readSourceFiles(folder).map((file) => ({
      ...file,
      size: Buffer.byteLength(file.content, file.encoding),
    })),
  };
};

export const readStructure: Endpoint = async (request) => {
  const { folder, version } = readVersion(request);
  // It brings the syntax tree along, which most who start a server don't need.
  const { inspectLocalWorkflowStructure } = await import("orvanta");
  return { ...version, structure: inspectLocalWorkflowStructure({ workflowDir: folder }) };
};

/** The version that is asked for, as answers name it, and where it lies. */
function readVersion({ params, query, state }: EndpointRequest) {
  const target = query.get("target") ?? "latest";
  const { project, release, folder } = resolveTarget(state, params.workflowId!, target);
  // A target without a release is the draft. `target` repeats what was asked for, while this says
  // what it came to.
  const resolvedTarget = release?.version ?? "draft";
  const version = { workflowId: project.id, workflowName: project.name, target, resolvedTarget };
  return { folder, version };
}

/** A version with those of the projects that were published with it, as only a board has them. */
export const downloadProjectGroup: Endpoint = ({ params, query, state }) => {
  const target = query.get("target") ?? "latest";
  const root = describeProject(state, params.workflowId!, target, "root");
  const dependencies = readDependencyLocks(resolveTarget(state, params.workflowId!, target));
  const included = dependencies.filter(({ delivery }) => delivery === "included");
  // One project may provide several sources.
  const delivered = new Map(included.map((lock) => [lock.projectId, lock]));
  // Included projects are described at the version in their lock, not at their latest, so the
  // group stays as it was published. External ones are only named as skipped.
  return {
    rootProjectId: root.projectId,
    rootVersion: root.version,
    copyAllowed: true,
    projects: [
      root,
      ...delivered.values().map(({ projectId, version, sourceId }) => ({
        ...describeProject(state, projectId, version!, "dependency"),
        sourceId,
      })),
    ],
    dependencies,
    skippedDependencies: dependencies
      .filter(({ delivery }) => delivery === "external")
      .map((dependency) => ({ dependency, reason: "external" })),
  };
};

function describeProject(
  state: ServerState,
  id: string,
  target: string,
  role: "root" | "dependency",
) {
  const { project, release, folder } = resolveTarget(state, id, target);
  // The hash is taken over the very files that are sent, so a receiver can compute it again and
  // compare.
  const files = readSourceFiles(folder);
  return {
    projectId: id,
    projectName: project.name,
    role,
    version: release?.version ?? "draft",
    sourceHash: hashWorkflowSourceFiles(files),
    files,
  };
}
