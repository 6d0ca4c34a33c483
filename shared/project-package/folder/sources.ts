import { lstatSync, readFileSync } from "node:fs";
import { readdir } from "node:fs/promises";
import path from "node:path";
import {
  isWorkflowRuntimeSourcePath,
  shouldSkipRuntimeSourcePath,
} from "@orvanta/shared/project-paths";
import { TEXT_FILE_LIMIT_BYTES } from "@orvanta/shared/source-files";
import type { RuntimeSourceFile } from "../index.ts";

/**
 * The scripts that a run of the project consists of. Links are neither taken nor followed.
 *
 * Files are read at once, as that takes a twentieth of the time for small ones; the process sees to
 * its other work between two directories.
 */
export async function readRuntimeSourceFiles(folder: string): Promise<RuntimeSourceFile[]> {
  const sources: RuntimeSourceFile[] = [];

  const readDirectory = async (directory: string): Promise<void> => {
    for (const entry of await readdir(path.join(folder, directory), { withFileTypes: true })) {
      const relativePath = directory === "" ? entry.name : `${directory}/${entry.name}`;
      if (entry.isDirectory()) {
        if (!shouldSkipRuntimeSourcePath(relativePath, true)) await readDirectory(relativePath);
      } else if (entry.isFile() && isWorkflowRuntimeSourcePath(relativePath)) {
        const file = path.join(folder, relativePath);
        if (lstatSync(file).size > TEXT_FILE_LIMIT_BYTES) continue;
        sources.push({ path: relativePath, content: readFileSync(file, "utf8") });
      }
    }
  };
  await readDirectory("");
  return sources;
}
