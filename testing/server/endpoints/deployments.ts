/** A board that travels with the workflow projects whose data it reads. */
import { randomUUID } from "node:crypto";
import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { hashWorkflowSourceFiles } from "@orvanta/shared/source-files";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import { extractArchive, prepareDraft, receiveArchive } from "../projects/preparation.ts";
import { readSourceFiles } from "../projects/source-files.ts";
import { publishDraft, readProject, resolveTarget } from "../projects/store.ts";
import type { ServerState } from "../state.ts";

interface ProjectGroupManifest {
  rootProjectId: string;
  /**
   * `archivePath` is relative to the unpacked upload, where each project has an archive of its own
   * inside the outer one.
   */
  projects: { projectId: string; role: "root" | "dependency"; archivePath: string }[];
  dependencies: WorkflowProjectDependencyLock[];
}

/**
 * Goes from planned to uploaded to published. The manifest stays as it was planned, since the
 * upload is compared with it, and publishing fills in each item's `publishedVersion`.
 */
export interface Deployment {
  id: string;
  status: "planned" | "uploaded" | "published";
  manifest: ProjectGroupManifest;
  releaseLog?: string;
  items: { projectId: string; role: "root" | "dependency"; publishedVersion?: string }[];
}

export const planDeployment: Endpoint<Deployment> = async ({ request, state }) => {
  const plan = (await request.json()) as Pick<Deployment, "manifest" | "releaseLog">;
  // Each project is read from the store before the deployment is recorded, and the items take
  // their ids from there.
  const items = plan.manifest.projects.map(({ projectId, role }) => ({
    projectId: readProject(state, projectId).id,
    role,
  }));
  const deployment: Deployment = { id: randomUUID(), status: "planned", ...plan, items };
  state.deployments.set(deployment.id, deployment);
  return deployment;
};

export const uploadDeployment: Endpoint<Deployment> = async ({ request, params, state }) => {
  const deployment = findDeployment(state, params.deploymentId!);
  const archive = await receiveArchive(state, request);
  // A random name keeps uploads that run at the same time out of each other's files.
  const folder = path.join(state.dataDir, "uploads", randomUUID());
  try {
    await extractArchive(archive, folder);
    const manifest = await readFile(path.join(folder, "project-group.json"), "utf8");
    // Parsing first makes spacing irrelevant, but the order of keys still counts: {"a":1,"b":2}
    // and {"b":2,"a":1} do not match.
    if (JSON.stringify(JSON.parse(manifest)) !== JSON.stringify(deployment.manifest)) {
      throw new ApiFailure(400, "The archive's manifest is not the planned one.");
    }
    // The drafts are prepared one after another. When one fails, those before it have already been
    // prepared, but the status does not move on.
    for (const { projectId, archivePath } of deployment.manifest.projects) {
      await prepareDraft(
        state,
        projectId,
        path.join(folder, normalizeWorkflowFilePath(archivePath)),
      );
    }
  } finally {
    // Runs after a failure too. With `force`, a folder that was never made because extraction
    // failed early is no error.
    await rm(archive, { force: true });
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  }
  deployment.status = "uploaded";
  return deployment;
};

/** Publishes the board last: its locks name the versions of the others. */
export const publishDeployment: Endpoint<Deployment> = async ({ params, state }) => {
  const deployment = findDeployment(state, params.deploymentId!);
  if (deployment.status !== "uploaded") {
    throw new ApiFailure(409, `The deployment is ${deployment.status}.`);
  }
  await state.beforeStep("publishing");
  const { manifest, releaseLog, items } = deployment;
  // "dependency" sorts before "root", so the board comes last. The sorted array is a copy, but its
  // items are the deployment's own, so the versions set below show up in the answer.
  for (const item of items.toSorted((a, b) => a.role.localeCompare(b.role))) {
    const dependencies =
      item.role === "root"
        ? manifest.dependencies.map((lock) => pinDependency(state, lock))
        : undefined;
    // Only the root is given locks; for the others `dependencies` is undefined.
    const release = publishDraft(state, item.projectId, { releaseLog, dependencies });
    item.publishedVersion = release.version;
  }
  deployment.status = "published";
  return deployment;
};

/**
 * Must run after the dependencies are published, because "latest" then means the release that was
 * just made. The version and the hash of its sources replace what the plan's lock said. An
 * external lock keeps what it came with, as its project is not part of the deployment.
 */
function pinDependency(state: ServerState, lock: WorkflowProjectDependencyLock) {
  if (lock.delivery === "external") return lock;
  const { release, folder } = resolveTarget(state, lock.projectId, "latest");
  const sourceHash = hashWorkflowSourceFiles(readSourceFiles(folder));
  return { ...lock, version: release?.version, sourceHash };
}

function findDeployment(state: ServerState, id: string): Deployment {
  const deployment = state.deployments.get(id);
  if (!deployment) throw new ApiFailure(404, `There is no deployment "${id}".`);
  return deployment;
}
