/*
 * Walks a folder to any depth and turns each regular file into a record of its relative path, with
 * forward slashes, and its content.
 */
import { isUtf8 } from "node:buffer";
import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";

/** The files of a folder as they travel to clients. */
export function readSourceFiles(folder: string): WorkflowSourceFile[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name))
    .map((file) => {
      const bytes = readFileSync(file);
      const relativePath = normalizeSlash(path.relative(folder, file));
      // Valid UTF-8 travels as plain text without an `encoding`; other bytes go as base64, because
      // decoding them as text would replace what is invalid.
      return isUtf8(bytes)
        ? { path: relativePath, content: bytes.toString() }
        : { path: relativePath, content: bytes.toString("base64"), encoding: "base64" };
    });
}
