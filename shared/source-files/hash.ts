import { createHash } from "node:crypto";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { decodeWorkflowSourceFileContent, type WorkflowSourceFile } from "./content.ts";

/**
 * Proves that a file set is the one that the server published. The server computes the same digest,
 * so the order by UTF-16 code units, the zero bytes and the encodings are fixed.
 */
export function hashWorkflowSourceFiles(files: readonly WorkflowSourceFile[]): string {
  const sorted = files
    .map((file) => ({ file, path: normalizeWorkflowFilePath(file.path) }))
    .sort((a, b) => (a.path === b.path ? 0 : a.path < b.path ? -1 : 1));
  const hash = createHash("sha256");
  for (const { file, path } of sorted) {
    hash.update(path).update("\0").update(decodeWorkflowSourceFileContent(file)).update("\0");
  }
  return hash.digest("hex");
}
