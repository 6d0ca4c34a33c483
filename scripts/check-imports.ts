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
 * within the host, the few rooms that `HOST_ROOMS` names for each;
 *
 * and, within the page:
 *
 *     kit, model  <-  server  <-  store  <-  projects  <-  home, workspace, settings  <-  frame
 *
 * The rooms of the page's store go one way, too; their table below says which.
 *
 * Whoever enters a room goes through its door, the `index.ts`. Types alone may be taken from where they stand.
 *
 * `testing` may import everything; only tests, benchmarks, scripts and `examples` import it. So it is with the
 * files `….testing.ts`, the helpers that stand beside the tests of a room.
 */
import { existsSync, globSync, readFileSync } from "node:fs";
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

/**
 * The same for the rooms of the host. Types may be taken from any of them: what a room needs of the running
 * application, it says in a type of its own and is given. `application` joins them.
 */
const HOST_ROOMS: Record<string, string[]> = {
  bridge: [],
  configuration: [],
  "local-projects": [],
  "runtime-paths": [],
  store: [],
  updates: [],
  terminals: ["local-projects"],
  "project-data": ["local-projects"],
  "run-files": ["store", "local-projects"],
  "builtin-projects": ["local-projects", "updates"],
  boards: ["local-projects", "project-data"],
  "developer-assistant": ["local-projects", "boards"],
  tool: ["configuration", "runtime-paths", "local-projects"],
  runs: ["configuration", "runtime-paths", "local-projects", "developer-assistant", "tool"],
  schedules: ["local-projects", "tool", "runs"],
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

/** The same for the rooms of the page's store. Types may be taken from any of them. */
const STORE_ROOMS: Record<string, string[]> = {
  record: [],
  connection: ["record"],
  history: ["record"],
  structure: ["record"],
  turns: ["record"],
  attachments: ["record"],
  versions: ["record"],
  files: ["record", "structure"],
  projects: ["record", "connection", "history", "structure", "turns", "versions", "files"],
  publishing: ["record", "versions", "files", "projects"],
  session: ["record", "connection", "projects"],
  runs: ["record", "connection", "history", "turns", "files"],
  conversations: ["record", "turns", "attachments", "files", "runs"],
  assistant: ["record", "turns", "projects"],
  layout: ["record", "history"],
  updates: ["connection", "session"],
};

const ROOMS: Record<string, Record<string, string[]>> = {
  runtime: RUNTIME_ROOMS,
  "desktop/host": HOST_ROOMS,
  "desktop/ui": PAGE_ROOMS,
  "desktop/ui/store": STORE_ROOMS,
};

/** Common ground: the other rooms of its house may take from each of its files. */
const OPEN_ROOMS = ["desktop/ui/store/record"];

/** Where the rules hold for values alone. */
const FREE_TYPES = ["runtime", "desktop/host", "desktop/ui/store"];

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

/** Whether a file stays within what its rooms may use. The door of a house, and rooms not named, may use all. */
function fitsRooms(file: string, specifier: string, isType: boolean): boolean {
  if (!specifier.startsWith(".")) return true;
  const target = path.posix.join(path.posix.dirname(file), specifier);
  return Object.entries(ROOMS).every(([house, rooms]) => {
    const isInside = [file, target].every((place) => place.startsWith(`${house}/`));
    if (!isInside || (isType && FREE_TYPES.includes(house))) return true;
    const own = file.slice(house.length + 1).split("/")[0]!;
    const allowed = rooms[own];
    return !allowed || [own, ...allowed].some((room) => target.startsWith(`${house}/${room}/`));
  });
}

/** The room whose door an import goes past. The doors within a room lead into it as well. */
function findPassedRoom(file: string, specifier: string): string | undefined {
  if (!/^\..*\.tsx?$/.test(specifier) || path.posix.basename(specifier) === "index.ts") return;
  let room = path.posix.join(path.posix.dirname(file), specifier);
  while ((room = path.posix.dirname(room)) !== "." && !file.startsWith(`${room}/`)) {
    const isOpen = OPEN_ROOMS.includes(room) && file.startsWith(`${path.posix.dirname(room)}/`);
    if (!isOpen && existsSync(path.join(root, room, "index.ts"))) return room;
  }
}

const TEST = /\.(test|testing)\.tsx?$|\/fixtures\//;

const refusals: string[] = [];

for (const found of globSync("{shared,runtime,cli,desktop}/**/*.{ts,tsx}", {
  cwd: root,
  exclude: (name) => name.includes("node_modules") || path.basename(name) === "dist",
})) {
  const file = found.replaceAll("\\", "/");
  const layer = layerOf(file);
  if (!layer || TEST.test(file)) continue;
  const source = readFileSync(path.join(root, file), "utf8");
  for (const match of source.matchAll(IMPORT)) {
    const specifier = match[3] ?? match[5] ?? "";
    const isType = Boolean(match[2] ?? match[4]);
    const line = () => source.slice(0, match.index).split("\n").length;
    if (!fitsRooms(file, specifier, isType)) {
      refusals.push(`${file}:${line()}: this room may not import ${specifier}`);
    }
    if (TEST.test(specifier)) {
      refusals.push(`${file}:${line()}: only tests may import ${specifier}`);
    }
    const passed = isType ? undefined : findPassedRoom(file, specifier);
    if (passed) {
      refusals.push(`${file}:${line()}: ${specifier} is taken past the door ${passed}/index.ts`);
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
