import { mkdirSync, readFileSync, renameSync, statSync, writeFileSync } from "node:fs";
import module, { getCompileCacheDir, registerHooks } from "node:module";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { lateModules } from "../base/late-modules/index.ts";

/**
 * Lets a project's own TypeScript be imported as its author wrote it: with enums and parameter
 * properties, with imports that name no extension, a folder or the ".js" file of a later build, and
 * with `import ... from "orvanta"`, which means the running library whatever the project installed.
 */
export function registerTypeScriptModules(): void {
  if (isRegistered) return;
  isRegistered = true;
  // The transformed text differs from the source; stack traces shall name the author's lines.
  process.setSourceMapsEnabled(true);
  registerHooks({ resolve: resolveModule, load: loadModule });
}

let isRegistered = false;
let lastLoadedUrl = "";

export function getLastLoadedModule(): string {
  return fileURLToPath(lastLoadedUrl);
}

/** The library's own modules need none of this, and every run loads many of them. */
const LIBRARY = new URL("../", import.meta.url).href;

function isProjectSource(url: string | undefined): url is string {
  return /^file:.*\.[cm]?tsx?$/.test(url ?? "") && !url!.startsWith(LIBRARY);
}

const resolveModule: module.ResolveHookSync = (specifier, context, nextResolve) => {
  const { parentURL } = context;
  if (!isProjectSource(parentURL)) return nextResolve(specifier, context);
  if (specifier === "orvanta" || specifier.startsWith("orvanta/")) {
    return nextResolve(specifier, { ...context, parentURL: import.meta.url });
  }
  if (!/^\.\.?(\/|$)/.test(specifier)) return resolvePackage(specifier, context, nextResolve);
  const meant = findSpecifier(specifier, parentURL);
  const resolved = nextResolve(meant, context);
  if (!meant.endsWith(".json")) return resolved;
  const named = findNamedModule("nameMembers", specifier, context, resolved);
  return named ?? { ...resolved, importAttributes: { type: "json" } };
};

const resolvePackage: module.ResolveHookSync = (specifier, context, nextResolve) => {
  const resolved = findPackageFile(specifier, context, nextResolve);
  const mayHideNames = resolved.format !== "module" && /\.c?js$/.test(resolved.url);
  const named = mayHideNames && findNamedModule("nameExports", specifier, context, resolved);
  return named || resolved;
};

/** What stands in for a module that hides its names, and hands them on. Whoever requires one has them all. */
function findNamedModule(
  nameAll: "nameExports" | "nameMembers",
  specifier: string,
  { parentURL, conditions }: module.ResolveHookContext,
  { url }: module.ResolveFnOutput,
): module.ResolveFnOutput | undefined {
  if (conditions.includes("require")) return undefined;
  const code = projectCode.get(parentURL!) ?? "";
  const named = lateModules.packageNames()[nameAll](code, specifier, url);
  return named
    ? { url: named, format: "module", importAttributes: {}, shortCircuit: true }
    : undefined;
}

/** Older packages' guides leave the end of a file's name out, as in "dayjs/plugin/utc". */
const findPackageFile: module.ResolveHookSync = (specifier, context, nextResolve) => {
  try {
    return nextResolve(specifier, context);
  } catch (error) {
    const isFile = /^(?:@[^/]+\/)?[^/]+\/./.test(specifier);
    for (const ending of isFile ? [".js", "/index.js"] : []) {
      try {
        return nextResolve(specifier + ending, context);
      } catch {
        // The first error names what the author has written.
      }
    }
    throw error;
  }
};

/** The relative path as it would be written in full. */
function findSpecifier(specifier: string, parentURL: string): string {
  const stem = specifier.replace(/\/+$/, "");
  const buildFile = /^(.+)\.[cm]?jsx?$/.exec(stem);
  const candidates = [
    specifier,
    ...withSourceExtension(stem),
    ...(buildFile ? withSourceExtension(buildFile[1]!) : []),
    ...withSourceExtension(`${stem}/index`),
  ];
  const isFile = (candidate: string) =>
    statSync(new URL(candidate, parentURL), { throwIfNoEntry: false })?.isFile();
  return candidates.find(isFile) ?? specifier;
}

function withSourceExtension(stem: string): string[] {
  return [`${stem}.ts`, `${stem}.tsx`, `${stem}.mts`, `${stem}.js`];
}

const loadModule: module.LoadHookSync = (url, context, nextLoad) => {
  const loaded = isProjectSource(url) ? loadProjectSource(url) : nextLoad(url, context);
  // At the end, because the transformer may have been loaded meanwhile.
  if (url.startsWith("file:")) lastLoadedUrl = url;
  return loaded;
};

/** The project's own sources as they run, by address. */
const projectCode = new Map<string, string>();

function loadProjectSource(url: string): module.LoadFnOutput {
  const file = fileURLToPath(url);
  const source = readTransformed(file);
  projectCode.set(url, source);
  const format = file.endsWith(".cts") ? "commonjs" : "module";
  return { format, source, shortCircuit: true };
}

/** Counts up when the same transformer is asked for something else. */
const TRANSFORM_VERSION = 3;

/**
 * The folder beside Node's own compile cache that keeps transformed modules: loading the transformer
 * takes longer than most runs. Its name tells what made them.
 */
function nameCacheFolder(): string {
  const { dependencies } = JSON.parse(readFileSync(new URL("package.json", LIBRARY), "utf8"));
  const makers = ["oxc-transform", "typescript"].map((name) => `${name}-${dependencies[name]}`);
  return [...makers, TRANSFORM_VERSION].join("_");
}

/** Fails with the file, the line and the column where a text is no TypeScript. */
export function transformSource(file: string, source: string): string {
  transform ??= loadTransform();
  return transform(file, source);
}

let transform: ((file: string, source: string) => string) | undefined;

/** Windows with Smart App Control refuses native modules that nobody has signed, such as the transformer's. */
function loadTransform() {
  try {
    return lateModules.transformer().transformTypeScript;
  } catch {
    return lateModules.compiler().compileTypeScript;
  }
}

let cacheFolder: string | undefined;

function readTransformed(file: string): string {
  // The decoder drops a byte order mark, as the inspection does.
  const source = new TextDecoder().decode(readFileSync(file));
  const cacheDir = getCompileCacheDir();
  if (!cacheDir) return transformSource(file, source);

  // An entry is the source that it was made from, and then the result.
  cacheFolder ??= nameCacheFolder();
  const cacheFile = path.join(cacheDir, cacheFolder, `${file.replace(/^(\w):/, "$1")}.cache`);
  const cached = readFileIfAny(cacheFile);
  if (cached?.startsWith(`${source}\0`)) return cached.slice(source.length + 1);
  const code = transformSource(file, source);
  try {
    mkdirSync(path.dirname(cacheFile), { recursive: true });
    const temporaryFile = `${cacheFile}.${process.pid}`;
    writeFileSync(temporaryFile, `${source}\0${code}`);
    renameSync(temporaryFile, cacheFile);
  } catch {
    // Without an entry the next run transforms the file again.
  }
  return code;
}

function readFileIfAny(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8");
  } catch {
    return undefined;
  }
}
