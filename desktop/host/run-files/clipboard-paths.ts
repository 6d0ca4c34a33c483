/** Reads the paths of files that were copied in a file manager; each platform writes them its own way. */
import path from "node:path";
import { fileURLToPath } from "node:url";
import { tryParseJson } from "@orvanta/shared/json";

export function parseClipboardFilePaths(text: string): string[] {
  const value = tryParseJson(text);
  const listed = (Array.isArray(value) ? value : [value]).flatMap(normalizeClipboardFilePath);
  return listed.length > 0 ? listed : text.split(/\r?\n/).flatMap(normalizeClipboardFilePath);
}

/** One path, or none where the text names no local file. */
function normalizeClipboardFilePath(text: unknown): string[] {
  if (typeof text !== "string") return [];
  const name = text.trim().replace(/,$/, "").replace(/^"/, "").replace(/"$/, "");
  if (!name.startsWith("file://")) return path.isAbsolute(name) ? [name] : [];
  try {
    return [fileURLToPath(name)];
  } catch {
    return []; // The address of another machine.
  }
}
