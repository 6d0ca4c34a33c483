const EXCLUDED_NAMES = new Set(["node_modules", "dist", ".git", ".cache"]);

/** Whether an unsaved project file is written into the folder that its structure is read from. */
export function shouldIncludeWorkflowStructurePreviewPath(filePath: string): boolean {
  const segments = filePath.replaceAll("\\", "/").split("/");
  const fileName = segments.at(-1)!;
  if (segments.some((segment) => EXCLUDED_NAMES.has(segment))) return false;
  // Values of the environment may be secret.
  if (fileName === ".env" || fileName.startsWith(".env.")) return fileName === ".env.example";
  return !fileName.endsWith(".tmp");
}
