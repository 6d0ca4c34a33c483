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

/** What the project's imports of packages led to. */
const packageUrls = new Map<string, string>();
const commonJsUrls = new Set<string>();

/** Whether a package that the project imports may give its exports only as one value. */
export function isCommonJsPackage(specifier: string): boolean {
  return commonJsUrls.has(packageUrls.get(specifier) ?? "");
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
  if (!/^\.\.?(\/|$)/.test(specifier)) {
    const resolved = nextResolve(specifier, context);
    packageUrls.set(specifier, resolved.url);
    return resolved;
  }
  const meant = findSpecifier(specifier, parentURL);
  const resolved = nextResolve(meant, context);
  return meant.endsWith(".json") ? { ...resolved, importAttributes: { type: "json" } } : resolved;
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
  if (loaded.format === "commonjs") commonJsUrls.add(url);
  // At the end, because the transformer may have been loaded meanwhile.
  if (url.startsWith("file:")) lastLoadedUrl = url;
  return loaded;
};

function loadProjectSource(url: string): module.LoadFnOutput {
  const file = fileURLToPath(url);
  return {
    format: file.endsWith(".cts") ? "commonjs" : "module",
    source: readTransformed(file),
    shortCircuit: true,
  };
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
