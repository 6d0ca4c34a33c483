/**
 * Lets a project import names from older packages as their own guides say it. Of a CommonJS module, the script
 * runtime hands on only those names that it sees without running it.
 */

/** What a transformed source takes from another module: a list of names, or all of them as one object. */
const IMPORT =
  /\b(?:import|export)\s*(?:[^\s{}*,"'`;()]+\s*,\s*)?(?:\{([^{}]*)\}|\*\s*as\s+(\S+))\s*from\s*["'](.+?)["']/g;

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
  const lines = [
    `import * as found from ${source};`,
    `export * from ${source};`,
    "export default found.default;",
    ...names.map((name, index) => {
      const key = JSON.stringify(name);
      return `const name${index} = found[${key}] ?? found.default?.[${key}]; export { name${index} as ${key} };`;
    }),
  ];
  return `data:text/javascript,${encodeURIComponent(lines.join("\n"))}`;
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
