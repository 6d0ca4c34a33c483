/*
 * Turns a project-relative image path into a data URL, checking the type by name first, then
 * links, file kind and size on disk, and reading the content last.
 */
import { lstat, readFile } from "node:fs/promises";
import path from "node:path";
import { assertPathHasNoSymbolicLinks } from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { README_IMAGE_TYPES } from "@orvanta/shared/project-readme";
import { readLocalProjectSummary } from "./read-project.ts";
import type { LocalProjectReadmeAsset } from "./types.ts";

/**
 * The limit itself still passes: 10,485,760 bytes are accepted, one more is refused.
 */
const README_ASSET_LIMIT_BYTES = 10 * 1024 * 1024;

/** An image that the README of a project shows. */
export async function readLocalProjectReadmeAsset(
  projectId: string,
  assetPath: string,
): Promise<LocalProjectReadmeAsset> {
  const relativePath = normalizeWorkflowFilePath(assetPath);
  // Lowercasing lets "Logo.PNG" be looked up as ".png"; the content is not examined.
  const mimeType = README_IMAGE_TYPES.get(path.extname(relativePath).toLowerCase());
  if (!mimeType) throw new Error(`README asset "${relativePath}" is not a supported image.`);

  const { folderPath } = await readLocalProjectSummary(projectId);
  // The lstat below tells of a link only in the last path segment, so parent folders need this
  // check.
  await assertPathHasNoSymbolicLinks(folderPath, relativePath);
  const file = path.join(folderPath, relativePath);
  const status = await lstat(file);
  if (!status.isFile()) throw new Error(`README asset "${relativePath}" must be a regular file.`);
  // Checked before reading, so that an oversized file is not loaded into memory.
  if (status.size > README_ASSET_LIMIT_BYTES) {
    throw new Error(`README asset "${relativePath}" must not exceed 10 MB.`);
  }
  const bytes = await readFile(file);
  return {
    path: relativePath,
    mimeType,
    size: bytes.length,
    dataUrl: `data:${mimeType};base64,${bytes.toString("base64")}`,
  };
}
