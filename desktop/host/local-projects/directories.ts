import path from "node:path";

/** Both are absolute. */
export interface LocalProjectDirectories {
  /** Holds the registry. */
  readonly userData: string;
  /** The user's own documents. Asked for only when a new project needs a place. */
  readonly documents: string;
}

let configured: LocalProjectDirectories | undefined;

/** The host calls this at its start, before anything else of this folder. */
export function configureLocalProjectDirectories(directories: LocalProjectDirectories): void {
  configured = directories;
}

export function getUserDataDirectory(): string {
  return getDirectories().userData;
}

/** Where new projects go when the user chooses no other place. */
export function getDefaultProjectParent(): string {
  return path.join(getDirectories().documents, "workflow-projects");
}

function getDirectories(): LocalProjectDirectories {
  if (!configured) throw new Error("The directories of local projects are not configured yet.");
  return configured;
}
