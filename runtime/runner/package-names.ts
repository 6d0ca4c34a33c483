/**
 * Lets a project import names from older packages as their own guides say it, and from JSON files as compilers take
 * it. Of a CommonJS module, the script runtime hands on only those names that it sees without running it, and of a
 * JSON file none.
 */
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { isRecord, tryParseJson } from "@orvanta/shared/json";

/** What a transformed source takes from another module: a list of names, or all of them as one object. */
const IMPORT =
  /\b(?:import|export)\s*(?:[^\s{}*,"'`;()]+\s*,\s*)?(?:\{([^{}]*)\}|\*\s*as\s+(\S+))\s*from\s*["'](.+?)["']/g;

/** Takes a module as a whole. */
const DEFAULT_IMPORT = /\bimport\s+[\w$]+\s+from\s*["'].+?["']/g;

const COMMENT = /\/\/.*|\/\*[^]*?\*\//g;

const MEMBER = /([\p{ID_Continue}$]+)\s*\??\.\s*([\p{ID_Continue}$]+)/gu;

/**
 * The address of a module that stands between a source and a package, and hands on all that the package exports,
 * with the names that the source asks for; nothing when it asks for none. The package runs when its turn comes.
 */
export function nameExports(
  code: string,
  specifier: string,
  packageUrl: string,
): string | undefined {
  const names = findImportedNames(code, specifier);
  if (names.length === 0) return undefined;
  const source = JSON.stringify(packageUrl);
  const imports = [
    `import * as found from ${source};`,
    `export * from ${source};`,
    "export default found.default;",
  ];
  return createModule(imports, names, (key) => `found[${key}] ?? found.default?.[${key}]`);
}

/**
 * The same for a JSON file, with all names of its record; nothing where the source takes the file as a whole. A list
 * has no names: by those that the source asks for, `rows.map(...)` would be an empty list instead of a mistake.
 */
export function nameMembers(code: string, specifier: string, fileUrl: string): string | undefined {
  const isWhole = code.includes(specifier) && !code.replace(DEFAULT_IMPORT, "").includes(specifier);
  const record = isWhole ? undefined : tryParseJson(readFileSync(fileURLToPath(fileUrl), "utf8"));
  if (!isRecord(record)) return undefined;
  const names = Object.keys(record).filter((name) => name !== "default");
  const imports = [
    `import found from ${JSON.stringify(fileUrl)} with { type: "json" };`,
    "export default found;",
  ];
  return createModule(imports, names, (key) => `found[${key}]`);
}

/** The address of a module that exports names, each with what `read` says for it. */
function createModule(imports: string[], names: string[], read: (key: string) => string): string {
  const exports = names.map((name, index) => {
    const key = JSON.stringify(name);
    return `const name${index} = ${read(key)}; export { name${index} as ${key} };`;
  });
  return `data:text/javascript,${encodeURIComponent([...imports, ...exports].join("\n"))}`;
}

function findImportedNames(code: string, specifier: string): string[] {
  const names = new Set<string>();
  for (const [, list = "", object, from] of code.matchAll(IMPORT)) {
    if (from !== specifier) continue;
    for (const element of list.replace(COMMENT, "").split(",")) {
      names.add(element.trim().split(/\s/)[0]!);
    }
    for (const [, owner, member] of object ? code.matchAll(MEMBER) : []) {
      if (owner === object) names.add(member!);
    }
  }
  return [...names].filter((name) => name !== "" && name !== "default");
}
