import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import path from "node:path";
import type { ShellRequestHandler } from "../../shell/index.ts";

const CONTENT_TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
  ".woff2": "font/woff2",
};

/**
 * The page runs its own scripts only, those that stand in its text included. It talks to whatever Orvanta
 * Server the user names, shows images and plays sounds from anywhere, and holds boards in frames.
 *
 * Of frames nothing is said here, also not by a "default-src": the shell keeps them in their place, while the
 * browser would put an error page there as soon as a link in a board leads to a mail program.
 */
function createContentSecurityPolicy(body: Buffer, contentType: string): string {
  const text = contentType.startsWith("text/html") ? body.toString() : "";
  const inlineScripts = [...text.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, script]) => `'sha256-${createHash("sha256").update(script!).digest("base64")}'`,
  );
  return [
    ["script-src 'self'", ...inlineScripts].join(" "),
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: http: https:",
    "media-src 'self' data: blob: http: https:",
    "font-src 'self' data:",
    "connect-src 'self' http: https: ws: wss:",
    "worker-src 'self' blob:",
    "manifest-src 'self'",
    "object-src 'none'",
    "base-uri 'none'",
  ].join("; ");
}

/** Serves the built page. */
export function createPageServer(pageFolder: string): ShellRequestHandler {
  return async ({ url }) => {
    const name = decodeURIComponent(new URL(url).pathname);
    const file = path.join(pageFolder, name === "/" ? "index.html" : name);
    const contentType = CONTENT_TYPES[path.extname(file)];
    if (!file.startsWith(pageFolder + path.sep) || !contentType) return { status: 404 };
    try {
      const body = await readFile(file);
      return {
        status: 200,
        headers: {
          "Content-Type": contentType,
          "Content-Security-Policy": createContentSecurityPolicy(body, contentType),
          // Files of a build have names of their own; the page that names them has not.
          "Cache-Control": name.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-store",
        },
        body,
      };
    } catch {
      return { status: 404 };
    }
  };
}

/** Hands the page's requests to a development server, which builds the page while it is being written. */
export function createDevelopmentPageServer(address: string): ShellRequestHandler {
  return async ({ url }) => {
    const { pathname, search } = new URL(url);
    // Resolved against the address, a path that begins with "//" would name another server.
    const response = await fetch(Object.assign(new URL(address), { pathname, search }));
    const contentType = response.headers.get("content-type") ?? "application/octet-stream";
    return {
      status: response.status,
      headers: { "Content-Type": contentType },
      body: new Uint8Array(await response.arrayBuffer()),
    };
  };
}
