/**
 * Refuses imports that go against the layers of the house:
 *
 *     shared  <-  runtime  <-  cli
 *     shared, runtime (light subpaths)  <-  desktop/host  ->  desktop/shell
 *     shared, types of runtime and of the bridge  <-  desktop/ui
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
  runtime: ["shared"],
  cli: ["shared", "runtime"],
  "desktop/shell": [],
  "desktop/host": ["shared", "runtime", "desktop/shell"],
  "desktop/ui": ["shared", "types:runtime", "types:desktop/host"],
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

/** The heavy root of the runtime stays out of the host: these load without a parser or a model client. */
const HOST_RUNTIME_SUBPATHS = ["orvanta/stores", "orvanta/inspection"];

const PACKAGES: [prefix: string, layer: string][] = [
  ["@orvanta/shared", "shared"],
  ["@orvanta/cli", "cli"],
  ["@orvanta/testing", "testing"],
  ["orvanta", "runtime"],
];

const IMPORT =
  /^\s*(import|export)\s+(type\s+)?(?:[^"';]*?\sfrom\s+)?"([^"]+)"|\bimport\("([^"]+)"\)/gm;

function layerOf(file: string): string | undefined {
  return LAYERS.find((layer) => file.startsWith(`${layer}/`));
}

function importedLayer(file: string, specifier: string): string | undefined {
  if (specifier.startsWith(".")) {
    return layerOf(path.posix.join(path.posix.dirname(file), specifier));
  }
  return PACKAGES.find(([name]) => specifier === name || specifier.startsWith(`${name}/`))?.[1];
}

const PAGE = "desktop/ui/";

/** Whether a file of the page stays within what its room may use. Its entry and `frame` may use every room. */
function fitsPageRooms(file: string, specifier: string): boolean {
  const allowed = PAGE_ROOMS[file.slice(PAGE.length).split("/")[0]!];
  const target = path.posix.join(path.posix.dirname(file), specifier);
  if (!allowed || !specifier.startsWith(".") || !target.startsWith(PAGE)) return true;
  const place = target.slice(PAGE.length);
  const own = file.slice(PAGE.length).split("/")[0]!;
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
    const specifier = match[3] ?? match[4] ?? "";
    const isType = Boolean(match[2]);
    const line = () => source.slice(0, match.index).split("\n").length;
    if (layer === "desktop/ui" && !fitsPageRooms(file, specifier)) {
      refusals.push(`${file}:${line()}: this room of the page may not import ${specifier}`);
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
