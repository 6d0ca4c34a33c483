import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { SourceMap } from "node:module";
import { readInlineSourceMap } from "./source-map.ts";
import { transformSource } from "./typescript-modules.ts";

/** The line that a check prints, and below it a mark where the mistake is. */
const MISTAKE = /^\[stdin\]:(\d+)\r?\n.*\r?\n([ \t]*)\^/m;

/**
 * The file, with the line and the column of what the script engine refuses in it. An import doesn't tell them,
 * such as of another `import` that stands within a function; a check in a process of its own does.
 */
export function findRefusedPlace(file: string): string {
  const code = transformSource(file, readFileSync(file, "utf8"));
  const { stderr } = spawnSync(process.execPath, ["--check", "--input-type=module", "-"], {
    input: code,
    encoding: "utf8",
    windowsHide: true,
  });
  const [, line, blanks = ""] = MISTAKE.exec(stderr) ?? [];
  const map = readInlineSourceMap(code);
  if (!line || !map) return file;
  const origin = new SourceMap(map).findOrigin(Number(line), blanks.length + 1);
  return "lineNumber" in origin ? `${file}:${origin.lineNumber}:${origin.columnNumber}` : file;
}
