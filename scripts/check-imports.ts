/**
 * Refuses imports that go against the layers of the house:
 *
 *     shared  <-  runtime  <-  cli
 *     shared, runtime (light subpaths)  <-  desktop/host  ->  desktop/shell
 *     shared, types of runtime and of the bridge  <-  desktop/ui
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
      const line = source.slice(0, match.index).split("\n").length;
      refusals.push(`${file}:${line}: ${layer} may not import ${specifier}`);
    }
  }
}

if (refusals.length > 0) {
  console.error(refusals.join("\n"));
  process.exitCode = 1;
}
