/*
 * Builds the archive of a project group from a manifest and one complete package for each project.
 * All parts are first written to a temporary folder with a random name, then bundled, and the
 * folder is removed whether or not that worked. The manifest is made before the packages and
 * decides their file names. Packages and projects are matched by position, so both lists must
 * start with the root and keep the dependencies in the same order.
 */
import { randomUUID } from "node:crypto";
import { mkdir, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import { removeWhenInterrupted } from "../left-files.ts";
import { createArchive, packWorkflow } from "../packing/pack.ts";
import { resolvePacksFolder } from "../repository.ts";
import {
  readProjectGroupContexts,
  type ProjectGroupContexts,
  type ProjectGroupOptions,
} from "./contexts.ts";

const MANIFEST_FILE = "project-group.json";

/** What the server reads first of a project group. */
export interface ProjectGroupManifest {
  version: 1;
  rootProjectId: string;
  /** The root comes first. */
  projects: ProjectGroupMember[];
  dependencies: WorkflowProjectDependencyLock[];
}

export interface ProjectGroupMember {
  projectId: string;
  role: "root" | "dependency";
  /** The member's own package inside the archive. */
  archivePath: string;
}

/**
 * The locks are left out because the manifest already carries them as its dependencies.
 */
export interface PackedProjectGroup extends Omit<ProjectGroupContexts, "locks"> {
  archivePath: string;
  manifest: ProjectGroupManifest;
}

/** Writes one archive that holds the manifest and a package for each project. */
export async function packProjectGroup(
  options: ProjectGroupOptions & { outputPath?: string; contexts?: ProjectGroupContexts },
): Promise<PackedProjectGroup> {
  // A caller that has read the contexts already passes them in, so the archive is built from the
  // same state that the caller acted on.
  const contexts = options.contexts ?? (await readProjectGroupContexts(options));
  const { root, dependencies } = contexts;
  const manifest = createManifest(contexts);
  const groupFolder = path.join(resolvePacksFolder(), "tmp", `project-group-${randomUUID()}`);
  // Registered before the folder exists, so that an interruption during the first write is
  // covered; a process ended by a signal doesn't reach the finally block.
  removeWhenInterrupted(groupFolder);
  const toFile = (name: string) => ({ name, absolutePath: path.join(groupFolder, name) });
  try {
    await mkdir(groupFolder, { recursive: true });
    const manifestFile = toFile(MANIFEST_FILE);
    await writeFile(manifestFile.absolutePath, `${JSON.stringify(manifest, null, 2)}\n`);
    const packages = manifest.projects.map((member) => toFile(member.archivePath));
    for (const [index, { workflowArg, workflowDir }] of [root, ...dependencies].entries()) {
      const { absolutePath } = packages[index]!;
      // Without this option the package would include what the desktop stores on this machine.
      await packWorkflow(workflowArg, absolutePath, workflowDir, { projectGroupSafe: true });
    }
    const archivePath = await createArchive(
      [manifestFile, ...packages],
      options.outputPath,
      "project-group",
      "projectGroupArchiveCreateFailed",
    );
    return { archivePath, manifest, root, dependencies };
  } finally {
    // With force, a folder that was never created is no error, so a failed mkdir keeps its own
    // message.
    await rm(groupFolder, { recursive: true, force: true, maxRetries: 3 });
  }
}

function createManifest({ root, dependencies, locks }: ProjectGroupContexts): ProjectGroupManifest {
  // The paths can't collide: the contexts hold each dependency once by id, and a board that names
  // itself as a source is refused.
  const createMember = (projectId: string, role: ProjectGroupMember["role"]) => ({
    projectId,
    role,
    archivePath: `projects/${projectId}.tgz`,
  });
  return {
    version: 1,
    rootProjectId: root.workflowId,
    projects: [
      createMember(root.workflowId, "root"),
      ...dependencies.map(({ workflowId }) => createMember(workflowId, "dependency")),
    ],
    dependencies: locks,
  };
}
