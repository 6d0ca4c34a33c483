import { OrvantaLocalizedError } from "@orvanta/shared/i18n";

/** Larger files are never read as text. */
export const TEXT_FILE_LIMIT_BYTES = 1024 * 1024;

/** A project's file on its way between host, page, server and command-line tool. */
export interface WorkflowSourceFile {
  path: string;
  /** The file's text, or its bytes in standard base64. */
  content: string;
  encoding?: "base64";
}

/** The text, or the bytes. The decoder takes anything, so what it read must encode to the same text again. */
export function decodeWorkflowSourceFileContent(file: WorkflowSourceFile): string | Buffer {
  const { path, content, encoding } = file;
  if (encoding === undefined) return content;
  if (encoding !== "base64") {
    throw new OrvantaLocalizedError(`Unsupported encoding for workflow file "${path}".`, {
      namespace: "cli",
      key: "unsupportedWorkflowEncoding",
      values: { path },
    });
  }
  const bytes = Buffer.from(content, "base64");
  const written = content.replace(/={1,2}$/, "");
  if (bytes.toString("base64").replace(/=+$/, "") !== written) {
    throw new OrvantaLocalizedError(`Invalid base64 content for workflow file "${path}".`, {
      namespace: "cli",
      key: "invalidBase64Content",
      values: { path },
    });
  }
  return bytes;
}
