/** Tells a run of the developer assistant, in a file of its own, which directories it may reach. */
import { rm, writeFile } from "node:fs/promises";
import path from "node:path";
import type {
  DeveloperAssistantAccessibleRoot,
  DeveloperAssistantLinkWarning,
  WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import { createTemporaryFolder } from "@orvanta/shared/project-files";
import { listRegisteredLocalWorkspaceFolders } from "../local-projects/index.ts";
import { resolveCanonicalRoot } from "./canonical-root.ts";
import { getDeveloperAssistantLinks } from "./links.ts";

/**
 * The type of schemaVersion is taken from this value, so both change together.
 */
const DEVELOPER_ASSISTANT_WORKSPACE_MANIFEST_SCHEMA_VERSION = 2;

/** What the file holds. */
export interface DeveloperAssistantWorkspaceManifest {
  schemaVersion: typeof DEVELOPER_ASSISTANT_WORKSPACE_MANIFEST_SCHEMA_VERSION;
  /**
   * As the caller gave it, while roots holds the real directory behind it.
   */
  primaryTarget: WorkspaceTarget;
  roots: DeveloperAssistantAccessibleRoot[];
  warnings: DeveloperAssistantLinkWarning[];
}

/**
 * Keeps the object that was written, so openAssistantTarget finds the primary root without reading
 * the file. Who gets the handle has to close it.
 */
export interface DeveloperAssistantWorkspaceHandle {
  manifestPath: string;
  manifest: DeveloperAssistantWorkspaceManifest;
  /** Removes the file. */
  close(): Promise<void>;
}

/**
 * Reads what is within reach before it creates the directory, so a target that is refused leaves
 * nothing on disk.
 */
export async function createDeveloperAssistantWorkspace(
  primaryTarget: WorkspaceTarget,
): Promise<DeveloperAssistantWorkspaceHandle> {
  const manifest: DeveloperAssistantWorkspaceManifest = {
    schemaVersion: DEVELOPER_ASSISTANT_WORKSPACE_MANIFEST_SCHEMA_VERSION,
    primaryTarget,
    ...(await readReach(primaryTarget)),
  };
  const directory = await createTemporaryFolder("workflow-assistant-workspace-");
  // Takes the whole directory with the manifest. With force, a directory that is already gone is
  // no error, so a second call does no harm.
  const close = () => rm(directory, { recursive: true, force: true, maxRetries: 3 });
  const manifestPath = path.join(directory, "manifest.json");
  try {
    // The mode lets the owner read and write, and nobody else.
    await writeFile(manifestPath, `${JSON.stringify(manifest, null, 2)}\n`, { mode: 0o600 });
  } catch (error) {
    await close().catch(() => {}); // Why the file can't be written says more.
    throw error;
  }
  return { manifestPath, manifest, close };
}

/**
 * A project brings along what its links lead to, with their warnings. A folder is its own single
 * root.
 */
async function readReach(
  target: WorkspaceTarget,
): Promise<Pick<DeveloperAssistantWorkspaceManifest, "roots" | "warnings">> {
  if (target.kind === "project") {
    const { accessibleRoots, warnings } = await getDeveloperAssistantLinks(target.projectId);
    return { roots: accessibleRoots, warnings };
  }
  const folders = await listRegisteredLocalWorkspaceFolders();
  const folder = folders.find(({ id }) => id === target.folderId);
  // An error here, where a linked folder gets a warning: this folder is the whole target, and
  // nothing would be left.
  if (!folder || folder.removedAt !== undefined) {
    throw new Error(`Local workspace folder "${target.folderId}" is not registered.`);
  }
  const rootPath = await resolveCanonicalRoot(folder.folderPath, "folder");
  return {
    roots: [{ target, name: folder.name, rootPath, depth: 0, role: "primary" }],
    warnings: [],
  };
}
