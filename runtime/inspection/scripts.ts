import { readdirSync, readFileSync, realpathSync, statSync } from "node:fs";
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
  return readdirSync(directory, { withFileTypes: true }).flatMap((entry) => {
    const { name } = entry;
    if (name === "node_modules" || name === "dist") return [];
    const entryPath = path.join(directory, name);
    const isLink = entry.isSymbolicLink();
    const target = isLink ? statSync(entryPath) : entry;
    if (target.isFile()) return name.endsWith(".ts") && !name.endsWith(".d.ts") ? entryPath : [];
    if (!target.isDirectory()) return [];
    const realPath = isLink ? realpathSync(entryPath) : path.join(realPaths.at(-1)!, name);
    return realPaths.includes(realPath)
      ? []
      : collectWorkflowScriptPaths(entryPath, [...realPaths, realPath]);
  });
}
