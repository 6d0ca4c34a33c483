import { realpath, stat } from "node:fs/promises";
import path from "node:path";

/** The real directory of a project or folder, without any link in its path. */
export async function resolveCanonicalRoot(
  folderPath: string,
  label: "project" | "folder",
): Promise<string> {
  const rootPath = await realpath(folderPath);
  if (!(await stat(rootPath)).isDirectory()) throw new Error(`${label} root is not a directory`);
  if (rootPath === path.parse(rootPath).root) {
    throw new Error(`${label} root cannot be a filesystem root`);
  }
  return rootPath;
}
