/** Which paths belong to a project. Paths are relative to its folder, with "/" between the segments. */
import { OrvantaLocalizedError } from "@orvanta/shared/i18n";

const MACHINE_DIRECTORIES = ["node_modules", ".git", ".cache"];
const TEST_DIRECTORIES = ["__tests__", "__fixtures__", "__snapshots__"];

export function normalizeSlash(path: string): string {
  return path.replaceAll("\\", "/");
}

/** Whether a path with "/" separators names something below the folder that it is relative to. */
export function isPathBelowFolder(path: string): boolean {
  return (
    !/^[a-zA-Z]:/.test(path) &&
    !path.includes("\0") &&
    // An empty segment also stands first in an absolute path.
    path.split("/").every((segment) => !["", ".", ".."].includes(segment))
  );
}

/** Paths with the same key would be one where neither case nor the form of a letter makes a difference. */
export function createPortableLocalPathKey(path: string): string {
  return path.normalize("NFC").toLowerCase();
}

/** Reads a file path that came from outside: the page, the server, an archive. */
export function normalizeWorkflowFilePath(path: string): string {
  const normalized = normalizeSlash(path).replace(/^\.\/+/, "");
  if (!isPathBelowFolder(normalized)) {
    throw new OrvantaLocalizedError(`Invalid workflow file path "${path}".`, {
      namespace: "cli",
      key: "invalidWorkflowFilePath",
      values: { path },
    });
  }
  return normalized;
}

/** The same files under their normalised paths. */
export function normalizeWorkflowFilePaths<File extends { path: string }>(
  files: readonly File[],
): File[] {
  return files.map((file) => ({ ...file, path: normalizeWorkflowFilePath(file.path) }));
}

/**
 * What stays out of listings, snapshots and copies of a project: installed packages, histories and
 * caches, the user's environment files and temporary files. Uploads and transfers know only the
 * project's own ignore rules.
 */
export function shouldExcludePackagePath(relativePath: string): boolean {
  const segments = relativePath.split("/");
  const name = segments.at(-1)!;
  if (segments.some((segment) => MACHINE_DIRECTORIES.includes(segment))) return true;
  if (name === ".env" || name.startsWith(".env.")) return name !== ".env.example";
  return name.endsWith(".tmp");
}

/** Directories that hold nothing but excluded files, so that a walk need not enter them. */
export function shouldExcludeLocalFileBrowserDirectory(relativePath: string): boolean {
  return relativePath.split("/").some((segment) => MACHINE_DIRECTORIES.includes(segment));
}

/** Whether a walk for the sources that a run consists of leaves out a file or directory. */
export function shouldSkipRuntimeSourcePath(relativePath: string, isDirectory: boolean): boolean {
  return (
    shouldExcludePackagePath(relativePath) ||
    relativePath.split("/").some((segment) => TEST_DIRECTORIES.includes(segment)) ||
    (!isDirectory && /(?:^|[./])(?:test|spec)\.[cm]?[jt]sx?$/.test(relativePath))
  );
}

/** Whether a file is one of the sources that a run consists of. */
export function isWorkflowRuntimeSourcePath(filePath: string): boolean {
  const path = normalizeSlash(filePath);
  return (
    /\.(?:[cm]?[jt]s|[jt]sx)$/.test(path) &&
    !/\.d\.[cm]?ts$/.test(path) &&
    !shouldSkipRuntimeSourcePath(path, false)
  );
}
