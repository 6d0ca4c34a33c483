/** The files of a board's page: which of them it may have, what they are, and what they may do. */
import type { KanbanArtifactConfig } from "./artifact.ts";

const CONTENT_TYPES: Record<string, string> = {
  "text/html; charset=utf-8": "html htm",
  "text/css; charset=utf-8": "css",
  "text/javascript; charset=utf-8": "js mjs",
  "application/json; charset=utf-8": "json map",
  "application/manifest+json; charset=utf-8": "webmanifest",
  "image/svg+xml": "svg",
  "image/png": "png",
  "image/jpeg": "jpg jpeg",
  "image/gif": "gif",
  "image/webp": "webp",
  "image/avif": "avif",
  "image/x-icon": "ico",
  "font/woff": "woff",
  "font/woff2": "woff2",
  "font/ttf": "ttf",
  "font/otf": "otf",
  "application/vnd.ms-fontobject": "eot",
  "application/wasm": "wasm",
  "audio/mpeg": "mp3",
  "audio/ogg": "ogg",
  "audio/wav": "wav",
  "video/mp4": "mp4",
  "video/webm": "webm",
  "text/plain; charset=utf-8": "txt",
  "application/xml; charset=utf-8": "xml",
  "application/pdf": "pdf",
};

const BY_EXTENSION = new Map(
  Object.entries(CONTENT_TYPES).flatMap(([type, extensions]) =>
    extensions.split(" ").map((extension) => [extension, type] as const),
  ),
);

/** A frame that is sent there stays as it is, after its page has heard that it is left. */
export const KANBAN_LEAVE_PATH = "/leave";

/** They tell of the project and its owner, wherever they lie. */
const PRIVATE_NAMES = new Set([
  "node_modules",
  "package.json",
  "kanban.json",
  "package-lock.json",
  "pnpm-lock.yaml",
  "yarn.lock",
  "readme.md",
]);

/** Of a path below the board's folder; its separators may be of either kind. */
export function isSafeKanbanAssetPath(filePath: string): boolean {
  if (filePath.includes("\0")) return false;
  return filePath
    .replaceAll("\\", "/")
    .toLowerCase()
    .split("/")
    .every((name) => name !== "" && !name.startsWith(".") && !PRIVATE_NAMES.has(name));
}

/** The first page can always be had, also where its path is otherwise a private one. */
export function isSafeKanbanPublicAssetPath(
  filePath: string,
  entry: KanbanArtifactConfig["entry"] = "index.html",
): boolean {
  return filePath.replaceAll("\\", "/") === entry || isSafeKanbanAssetPath(filePath);
}

export function readKanbanAssetMimeType(filePath: string): string {
  const path = filePath.replace(/[?#].*$/s, "").toLowerCase();
  const extension = /\.([^.]*)$/.exec(path)?.[1];
  return (extension && BY_EXTENSION.get(extension)) || "application/octet-stream";
}

export function encodeKanbanAssetUrlPath(filePath: string): string {
  return filePath.split("/").map(encodeURIComponent).join("/");
}

/** Only the board's own files and the scripts with this nonce run, and nothing else is reached. */
export function createKanbanContentSecurityPolicy(nonce: string): string {
  return [
    "default-src 'self' data: blob:",
    `script-src 'self' 'nonce-${nonce}' 'wasm-unsafe-eval'`,
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    "media-src 'self' data: blob:",
    "connect-src 'self' data: blob:",
    "object-src 'none'",
    "base-uri 'self'",
  ].join("; ");
}
