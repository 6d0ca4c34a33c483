import { existsSync, readFileSync } from "node:fs";
import path from "node:path";

/** What other projects may read of a project; nothing else names a neighbour. */
const ENTRY_SOURCES = ["index.ts", "interface.ts", "globals.d.ts"];

/** `from "../name/…"` and `reference path="../name/…"`. */
const SIBLING_PATTERN = /(?:from\s+|reference path=)(["'])\.\.\/([^/"']+)(?:\/[^"']*)?\1/g;

/** Comments that begin a line, but for `/// <reference … />`. */
const COMMENT_PATTERN = /^[ \t]*(?:\/\/(?!\/).*|\/\*[^]*?\*\/|\*.*)/gm;

/** The folders beside a project that its entry sources import from, found by their text alone. */
export function findLocalWorkflowDependencies(sourceDir: string): string[] {
  const names = ENTRY_SOURCES.map((source) => path.join(sourceDir, source))
    .filter((file) => existsSync(file))
    .map((file) => readFileSync(file, "utf8").replace(COMMENT_PATTERN, ""))
    .flatMap((source) => [...source.matchAll(SIBLING_PATTERN)])
    .map((match) => match[2]!.trim())
    .filter((name) => name !== "");
  return [...new Set(names)].sort((a, b) => a.localeCompare(b));
}
