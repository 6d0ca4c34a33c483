/** Turns a project's TypeScript into what the script runtime runs, or says where it is none. */
import path from "node:path";
import { transformSync, type OxcError, type TransformResult } from "oxc-transform";
import { lateModules } from "../base/late-modules/index.ts";
import { inlineSourceMap } from "./source-map.ts";

/** Decorators that are left in a transformed text; a text that only looks like one does no harm. */
const DECORATOR = /(?:^|[=(,]|\bdefault)\s*@[\w$(]/m;

/** Fails with the file, the line and the column where a text is no TypeScript. */
export function transformTypeScript(file: string, source: string): string {
  const { code, map, errors } = removeTypes(file, source);
  if (errors.length > 0 || DECORATOR.test(code)) {
    return lateModules.compiler().compileTypeScript(file, source);
  }
  if (!map) return code;
  const { version, names, mappings } = map;
  const sourceMap = { version, sources: [path.basename(file)], names, mappings };
  return inlineSourceMap(code, sourceMap, source);
}

/** The errors that are left warn of TypeScript that only the compiler knows, such as `export let` in a namespace. */
function removeTypes(file: string, source: string): TransformResult {
  const result = transformSync(file, source, { sourcemap: true });
  const error = result.errors.find(({ severity }) => String(severity) === "Error");
  if (!error) return result;
  const { message, labels } = findUnclosedTemplate(file, source, error) ?? error;
  throw new SyntaxError(`${file}${describePosition(source, labels[0]?.start)}: ${message}`);
}

/**
 * A template that lacks its end goes on to where the next one begins, and only what stands behind that
 * is refused: in a line where all is well.
 */
function findUnclosedTemplate(
  file: string,
  source: string,
  { labels: [label] }: OxcError,
): OxcError | undefined {
  const before = readBefore(source, label?.start);
  if (!before.endsWith("`") || /^\s/.test(source.slice(before.length))) return undefined;
  const [error] = transformSync(file, before.slice(0, -1)).errors;
  const template = before.slice(readBefore(source, error?.labels[0]?.start).length);
  return template.startsWith("`") && template.includes("\n") ? error : undefined;
}

function describePosition(source: string, position: number | undefined): string {
  if (position === undefined) return "";
  const lines = readBefore(source, position).split("\n");
  return `:${lines.length}:${lines.at(-1)!.length + 1}`;
}

/** The transformer counts bytes. */
function readBefore(source: string, position = 0): string {
  return Buffer.from(source).toString("utf8", 0, position);
}
