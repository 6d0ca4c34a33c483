/**
 * Refuses imports that go against the layers of the house:
 *
 *     shared  <-  runtime  <-  cli
 *     shared, runtime (light subpaths)  <-  desktop/host  ->  desktop/shell
 *     shared, types of runtime and of the bridge  <-  desktop/ui
 *     shared, types of runtime  <-  shared/live-runs  <-  desktop/host, desktop/ui
 *
 * within the runtime:
 *
 *     base  <-  stores  <-  core  <-  inspection  <-  runner
 *
 * and, within the page:
 *
 *     kit, model  <-  server  <-  store  <-  projects  <-  home, workspace, settings  <-  frame
 *
 * `testing` may import everything; only tests, benchmarks, scripts and `examples` import it.
 */
import { globSync, readFileSync } from "node:fs";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "..");

const LAYERS = [
  "shared/live-runs",
  "shared",
  "runtime",
  "cli",
  "desktop/shell",
  "desktop/host",
  "desktop/ui",
  "testing",
];

/** What the code of a layer may import; `types:` marks layers of which only types may be taken. */
const ALLOWED: Record<string, string[]> = {
  shared: [],
  "shared/live-runs": ["shared", "types:runtime"],
  runtime: ["shared"],
  cli: ["shared", "runtime"],
  "desktop/shell": [],
  "desktop/host": ["shared", "shared/live-runs", "runtime", "desktop/shell"],
  "desktop/ui": ["shared", "shared/live-runs", "types:runtime", "types:desktop/host"],
};

/** The same for the rooms of the runtime. Types may be taken from any of them. */
const RUNTIME_ROOMS: Record<string, string[]> = {
  base: [],
  stores: ["base"],
  core: ["base", "stores"],
  inspection: ["base", "core"],
  runner: ["base", "stores", "core", "inspection"],
};

/** The same for the rooms of the page. `store` takes from `kit` only the question that it asks the user. */
const PAGE_ROOMS: Record<string, string[]> = {
  kit: [],
  model: [],
  server: ["model"],
  store: ["model", "server", "kit/question"],
  projects: ["kit", "model", "server", "store"],
  home: ["kit", "model", "server", "store", "projects"],
  workspace: ["kit", "model", "server", "store", "projects"],
  settings: ["kit", "model", "server", "store", "projects"],
};

const ROOMS: Record<string, Record<string, string[]>> = {
  runtime: RUNTIME_ROOMS,
  "desktop/ui": PAGE_ROOMS,
};

/** The heavy root of the runtime stays out of the host: these load without a parser or a model client. */
const HOST_RUNTIME_SUBPATHS = ["orvanta/stores", "orvanta/inspection"];

const PACKAGES: [prefix: string, layer: string][] = [
  ["@orvanta/shared/live-runs", "shared/live-runs"],
  ["@orvanta/shared", "shared"],
  ["@orvanta/cli", "cli"],
  ["@orvanta/testing", "testing"],
  ["orvanta", "runtime"],
];

const IMPORT =
  /^\s*(import|export)\s+(type\s+)?(?:[^"';]*?\sfrom\s+)?"([^"]+)"|(typeof\s+)?\bimport\("([^"]+)"\)/gm;

function layerOf(file: string): string | undefined {
  return LAYERS.find((layer) => file.startsWith(`${layer}/`));
}

function importedLayer(file: string, specifier: string): string | undefined {
  if (specifier.startsWith(".")) {
    return layerOf(path.posix.join(path.posix.dirname(file), specifier));
  }
  return PACKAGES.find(([name]) => specifier === name || specifier.startsWith(`${name}/`))?.[1];
}

/** Whether a file stays within what its room may use. The door of a layer, and rooms not named, may use all. */
function fitsRooms(layer: string, file: string, specifier: string): boolean {
  const own = file.slice(layer.length + 1).split("/")[0]!;
  const allowed = ROOMS[layer]?.[own];
  const target = path.posix.join(path.posix.dirname(file), specifier);
  if (!allowed || !specifier.startsWith(".") || !target.startsWith(`${layer}/`)) return true;
  const place = target.slice(layer.length + 1);
  return [own, ...allowed].some((room) => place.startsWith(`${room}/`));
}

const refusals: string[] = [];

for (const file of globSync("{shared,runtime,cli,desktop}/**/*.{ts,tsx}", {
  cwd: root,
  exclude: (name) => name.includes("node_modules") || name.endsWith("/dist"),
})) {
  const layer = layerOf(file);
  if (!layer || /\.test\.tsx?$|\/fixtures\//.test(file)) continue;
  const source = readFileSync(path.join(root, file), "utf8");
  for (const match of source.matchAll(IMPORT)) {
    const specifier = match[3] ?? match[5] ?? "";
    const isType = Boolean(match[2] ?? match[4]);
    const line = () => source.slice(0, match.index).split("\n").length;
    const isFree = layer === "runtime" && isType;
    if (!isFree && !fitsRooms(layer, file, specifier)) {
      refusals.push(`${file}:${line()}: this room may not import ${specifier}`);
    }
    const target = importedLayer(file, specifier);
    if (!target || target === layer) continue;
    const allowed = ALLOWED[layer]!;
    const fits = allowed.includes(target) || (isType && allowed.includes(`types:${target}`));
    const heavy =
      layer === "desktop/host" &&
      target === "runtime" &&
      !isType &&
      !HOST_RUNTIME_SUBPATHS.includes(specifier);
    if (!fits || heavy) {
      refusals.push(`${file}:${line()}: ${layer} may not import ${specifier}`);
    }
  }
}

if (refusals.length > 0) {
  console.error(refusals.join("\n"));
  process.exitCode = 1;
}
