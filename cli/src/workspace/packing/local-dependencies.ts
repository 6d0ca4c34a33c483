/** Which projects beside it a project imports from, found by the text of its sources alone. */
import { existsSync, readFileSync } from "node:fs";
import path from "node:path";
import { isPathBelowFolder, isWorkflowRuntimeSourcePath } from "@orvanta/shared/project-paths";
import type { WorkflowUploadPlan } from "@orvanta/shared/project-upload";

/** What other projects may read of a project. What these name has to be there. */
const ENTRY_SOURCES = ["index.ts", "interface.ts", "globals.d.ts"];

/** `from "../name/…"` and `reference path="../name/…"`. */
const SIBLING_PATTERN = /(?:from\s+|reference path=)(["'])\.\.\/([^/"']+)(?:\/[^"']*)?\1/g;

/** `from "../…"`, `import "../…"` and `import("../…")`. */
const IMPORT_PATTERN = /\b(?:from|import)\s*\(?\s*(["'])(\.\.\/[^"']+)\1/g;

/** Comments that begin a line, but for `/// <reference … />`. */
const COMMENT_PATTERN = /^[ \t]*(?:\/\/(?!\/).*|\/\*[^]*?\*\/|\*.*)/gm;

/** The folders beside a project that its entry sources import from. */
export function findLocalWorkflowDependencies(sourceDir: string): string[] {
  const names = ENTRY_SOURCES.map((source) => path.join(sourceDir, source))
    .filter((file) => existsSync(file))
    .flatMap((file) => [...readCode(file).matchAll(SIBLING_PATTERN)])
    .map((match) => match[2]!.trim())
    .filter((name) => name !== "");
  return [...new Set(names)].sort((a, b) => a.localeCompare(b));
}

/** The projects in a folder that the uploaded sources of one of them import from. */
export function findImportedProjects({ files }: WorkflowUploadPlan, siblingsDir: string): string[] {
  const names = files
    .filter((file) => isWorkflowRuntimeSourcePath(file.path))
    .flatMap((file) => {
      const folder = path.posix.dirname(file.path);
      return [...readCode(file.absolutePath).matchAll(IMPORT_PATTERN)]
        .map((match) => path.posix.join(folder, match[2]!).split("/"))
        .flatMap(([first, name = ""]) => (first === ".." && isPathBelowFolder(name) ? name : []));
    });
  const isProject = (name: string) =>
    ["package.json", "index.ts"].every((file) => existsSync(path.join(siblingsDir, name, file)));
  return [...new Set(names)].filter(isProject);
}

function readCode(file: string): string {
  return readFileSync(file, "utf8").replace(COMMENT_PATTERN, "");
}
