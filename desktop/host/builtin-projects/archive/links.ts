import { readdirSync, readlinkSync, realpathSync } from "node:fs";
import path from "node:path";
import { isInsideFolder } from "@orvanta/shared/project-package/folder";
import { createBuiltinProjectArchiveError, ESCAPING_LINK } from "./paths.ts";

/** Fails where a link leads out of an unpacked project. Through another link it can do so with a harmless path. */
export function assertBuiltinProjectLinksStayInside(folder: string): void {
  const root = realpathSync.native(folder);
  for (const link of listLinks(root)) {
    if (!isInsideFolder(root, readRealTarget(link))) {
      throw createBuiltinProjectArchiveError(ESCAPING_LINK, path.relative(root, link));
    }
  }
}

/** Folder by folder: `readdirSync` with `recursive` follows links, in circles and to the outside. */
function* listLinks(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const file = path.join(folder, entry.name);
    if (entry.isSymbolicLink()) yield file;
    else if (entry.isDirectory()) yield* listLinks(file);
  }
}

/** Where a link leads, or the last folder on the way there that exists. */
function readRealTarget(link: string): string {
  // Joining the two would remove a ".." together with the link before it, which may lead anywhere.
  let target = `${path.dirname(link)}${path.sep}${readlinkSync(link)}`;
  for (;;) {
    try {
      return realpathSync.native(target);
    } catch {
      target = path.dirname(target);
    }
  }
}
