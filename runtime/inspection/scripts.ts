import { readdirSync, readFileSync, realpathSync, statSync, type Dirent } from "node:fs";
import path from "node:path";

/** One TypeScript source of a project. */
export interface WorkflowScript {
  /** Absolute. */
  path: string;
  text: string;
}

/** All sources of a project, in no particular order; none when the folder does not exist. */
export function readWorkflowScripts(workflowDir: string): WorkflowScript[] {
  if (!statSync(workflowDir, { throwIfNoEntry: false })) return [];
  const root = path.resolve(workflowDir);
  const decoder = new TextDecoder();
  return collectWorkflowScriptPaths(root, [realpathSync(root)]).map((scriptPath) => ({
    path: scriptPath,
    // The decoder drops a byte order mark, which is no part of the text.
    text: decoder.decode(readFileSync(scriptPath)),
  }));
}

/** `realPaths` are the real folders on the way here: a link back to one of them leads in a circle. */
function collectWorkflowScriptPaths(directory: string, realPaths: string[]): string[] {
  return listFolder(directory, realPaths.length === 1).flatMap((entry) => {
    const { name } = entry;
    if (name === "node_modules" || name === "dist") return [];
    const entryPath = path.join(directory, name);
    const isLink = entry.isSymbolicLink();
    // An editor may mark a file that is not saved yet with a link that leads nowhere.
    const target = isLink ? statSync(entryPath, { throwIfNoEntry: false }) : entry;
    if (target?.isFile()) return name.endsWith(".ts") && !name.endsWith(".d.ts") ? entryPath : [];
    if (!target?.isDirectory()) return [];
    const realPath = isLink ? realpathSync(entryPath) : path.join(realPaths.at(-1)!, name);
    return realPaths.includes(realPath)
      ? []
      : collectWorkflowScriptPaths(entryPath, [...realPaths, realPath]);
  });
}

/** What the user may not read, such as the database of a container, is no part of the program. */
function listFolder(directory: string, isProject: boolean): Dirent[] {
  try {
    return readdirSync(directory, { withFileTypes: true });
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (!isProject && ["EACCES", "EPERM"].includes(code)) return [];
    throw error;
  }
}
