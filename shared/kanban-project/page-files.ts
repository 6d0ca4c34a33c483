/** The files of a board's page: which of them it may have, what they are, and what they may do. */
import type { KanbanArtifactConfig } from "./artifact.ts";

/** By extension. */
const CONTENT_TYPES: Record<string, string> = {
  html: "text/html; charset=utf-8",
  htm: "text/html; charset=utf-8",
  css: "text/css; charset=utf-8",
  js: "text/javascript; charset=utf-8",
  mjs: "text/javascript; charset=utf-8",
  json: "application/json; charset=utf-8",
  map: "application/json; charset=utf-8",
  webmanifest: "application/manifest+json; charset=utf-8",
  svg: "image/svg+xml",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  avif: "image/avif",
  ico: "image/x-icon",
  woff: "font/woff",
  woff2: "font/woff2",
  ttf: "font/ttf",
  otf: "font/otf",
  eot: "application/vnd.ms-fontobject",
  wasm: "application/wasm",
  mp3: "audio/mpeg",
  ogg: "audio/ogg",
  wav: "audio/wav",
  mp4: "video/mp4",
  webm: "video/webm",
  txt: "text/plain; charset=utf-8",
  xml: "application/xml; charset=utf-8",
  pdf: "application/pdf",
};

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
function isSafeKanbanAssetPath(filePath: string): boolean {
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
  const extension = /\.([^.]*)$/.exec(path)?.[1] ?? "";
  const isKnown = Object.hasOwn(CONTENT_TYPES, extension);
  return isKnown ? CONTENT_TYPES[extension]! : "application/octet-stream";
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
