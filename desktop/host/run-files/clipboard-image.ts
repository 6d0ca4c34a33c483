/*
 * Finds an image on the clipboard and stores it as a run's file. Copied files come first: the text
 * formats are searched in a fixed order for the path of an existing image, which is then copied
 * from disk under its own name. Only when none is found is the picture itself read and stored as a
 * PNG.
 */
import { stat } from "node:fs/promises";
import type { ShellClipboard } from "../../shell/index.ts";
import type { StoredFileReference } from "../store/index.ts";
import { parseClipboardFilePaths } from "./clipboard-paths.ts";
import {
  saveLocalWorkflowRunFileBuffers,
  saveLocalWorkflowRunFiles,
  type RunFileHost,
  type RunFileOwner,
} from "./run-files.ts";

/** Where the platforms put the files that were copied, in the order of the search. */
const FILE_FORMATS = [
  "public.file-url",
  "public.url",
  "text/uri-list",
  "public.utf8-plain-text",
  "NSStringPboardType",
  "NSFilenamesPboardType",
];

/** Keeps the image on the clipboard: a copied image file, or else a copied picture. */
export async function saveLocalWorkflowClipboardImage(
  host: RunFileHost,
  owner: RunFileOwner,
  clipboard: ShellClipboard,
): Promise<StoredFileReference[]> {
  const file = await findCopiedImageFile(clipboard);
  if (file) return saveLocalWorkflowRunFiles(host, owner, [file]);
  const content = await clipboard.readImage();
  // Covers no image at all as well as one of zero bytes.
  if (!content?.length) throw new Error("Clipboard does not contain an image.");
  const name = `clipboard-image-${Date.now()}.png`;
  return saveLocalWorkflowRunFileBuffers(host, owner, [{ name, mimeType: "image/png", content }]);
}

async function findCopiedImageFile(clipboard: ShellClipboard): Promise<string | undefined> {
  const { guessMimeType } = await import("orvanta/stores");
  const offered = await clipboard.formats();
  for (const format of FILE_FORMATS) {
    // Spelling may differ in case, so the name as offered is kept for readText.
    const name = offered.find((other) => other.toLowerCase() === format.toLowerCase());
    if (name === undefined) continue;
    for (const filePath of parseClipboardFilePaths(await clipboard.readText(name))) {
      // Tested before the disk is asked, so a copied a.txt costs no stat.
      if (!guessMimeType(filePath).startsWith("image/")) continue;
      const status = await stat(filePath).catch(() => undefined); // It may have gone since.
      if (status?.isFile()) return filePath;
    }
  }
  return undefined;
}
