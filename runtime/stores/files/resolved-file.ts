/*
 * Joins a normalized file reference with functions that fetch its bytes on demand. The readers
 * build on each other: the image part needs the data URL, that needs the base64 text, and that
 * calls the readBuffer given by the caller.
 */
import { WorkflowError } from "../../base/errors/index.ts";
import { kindOf, normalizeWorkflowFileReference } from "./references.ts";
import type { WorkflowResolvedFile } from "./types.ts";

/** A reference with readers. Each call of a reader reads the bytes anew. */
export function createResolvedWorkflowFile(
  value: unknown,
  readBuffer: () => Promise<Buffer>,
): WorkflowResolvedFile {
  const reference = normalizeWorkflowFileReference(value);
  const { id, name, mimeType, kind } = reference;
  const readBase64 = async () => (await readBuffer()).toString("base64");
  const readDataUrl = async () => `data:${mimeType};base64,${await readBase64()}`;
  return {
    ...reference,
    readBuffer,
    readBase64,
    readDataUrl,
    async toLLMImagePart() {
      // Refused only if neither the recorded kind nor the kind derived from the MIME type says
      // image. The check comes before any bytes are read.
      if (kind !== "image" && kindOf(mimeType) !== "image") {
        throw new WorkflowError({
          type: "input_validation",
          message: `Workflow file "${name}" is not an image.`,
          metadata: { fileId: id, mimeType },
        });
      }
      return { type: "image", image: await readDataUrl(), mediaType: mimeType };
    },
    // JSON.stringify gets the plain reference, without readers or contents.
    toJSON: () => reference,
  };
}
