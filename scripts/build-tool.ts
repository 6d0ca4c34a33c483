/**
 * Builds the command-line tool with the library into a few files when their sources changed. Every run of
 * a workflow starts a process, and most of its start goes into finding and loading modules.
 */
import { globSync, mkdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { writeFileAtomically } from "@orvanta/shared/project-files";
import type { Plugin } from "rolldown";
import { importNative } from "./import-native.ts";
import {
  forgetSources,
  isOutdated,
  noteSources,
  PACKAGES,
  root,
  writeSources,
} from "./is-outdated.ts";

const SOURCES = ["cli/bin", "cli/src", "runtime", "shared", "scripts/build-tool.ts", PACKAGES];

const folder = path.join(root, "cli", "out");

export const isToolOutdated = () => isOutdated(folder, SOURCES);

/** Prints nothing: what the application prints may be read by a program. */
export async function buildTool(): Promise<void> {
  if (isToolOutdated()) await writeTool(folder);
}

export async function writeTool(folder: string): Promise<void> {
  const { build } = await importNative(import("rolldown"));
  const sources = noteSources(SOURCES);
  const library = JSON.parse(readFileSync(path.join(root, "runtime", "package.json"), "utf8"));
  const doors = Object.entries<string>(library.exports).map(([door, source]) => ({
    door,
    name: `door-${path.basename(door.replace(/^\.$/, "index"))}`,
    source: path.join(root, "runtime", source),
  }));
  const { output } = await build({
    input: {
      index: path.join(root, "cli", "bin", "start.js"),
      ...Object.fromEntries(doors.map(({ name, source }) => [name, source])),
    },
    platform: "node",
    external: [/^typescript\b/, "oxc-transform"],
    plugins: [lateModules],
    logLevel: "warn",
    write: false,
    output: {
      dir: folder,
      // Errors name the lines of the sources, which lie beside it anyway.
      sourcemap: true,
      sourcemapExcludeSources: true,
      // Modules find each other, and the library its own folder, by their place: one for all of them.
      entryFileNames: ({ name }) => (name === "index" ? "index.js" : "chunks/[name].js"),
      chunkFileNames: "chunks/[name].js",
      // A run that goes on meanwhile may load one of the new files: it asks for the same names.
      minifyInternalExports: false,
      codeSplitting: {
        groups: [
          // All that a run needs until its first event, and what it needs after that.
          { name: "run", test: /\blocal.run\.ts$/, priority: 2 },
          { name: "execution", test: /\brun-execution\.ts$/, priority: 1 },
        ],
      },
    },
  });

  // Makes the folder the library's own package, so that a project's `import "orvanta"` finds the modules
  // that run it.
  const { name, version, type, dependencies } = library;
  const exports = Object.fromEntries(doors.map(({ door, name }) => [door, `./chunks/${name}.js`]));
  const packageJson = JSON.stringify({ name, version, type, exports, dependencies });

  // Of two builds at once, the second leaves the first alone: it may be running by now.
  if (!isOutdated(folder, SOURCES)) return;
  forgetSources(folder);
  mkdirSync(path.join(folder, "chunks"), { recursive: true });
  for (const file of output) {
    const content = file.type === "chunk" ? file.code : String(file.source);
    await writeFileAtomically(path.join(folder, file.fileName), content);
  }
  await writeFileAtomically(path.join(folder, "package.json"), packageJson);
  writeSources(folder, sources);
}

/**
 * What is loaded late, by `createRequire`, stays in files of its own: bundlers don't follow such calls.
 * A path with a placeholder stands for every file that it can mean.
 */
const lateModules: Plugin = {
  name: "late-modules",
  transform: {
    filter: { code: "createRequire(import.meta.url)" },
    handler(code, importer) {
      const changed = code.replace(
        /\b(load|require)\((["`])(\.{1,2}\/.+?)\.ts\2\)/g,
        (_, call: string, quote: string, specifier: string) => {
          const source = path.relative(root, path.resolve(path.dirname(importer), specifier));
          const toName = (file: string) => file.replace(/[\\/]/g, "-");
          for (const file of globSync(`${source.replace(/\$\{.+?\}/g, "!(index)")}.ts`, {
            cwd: root,
          })) {
            const fileName = `chunks/${toName(file).replace(/\.ts$/, ".js")}`;
            this.emitFile({ type: "chunk", id: path.join(root, file), fileName });
          }
          return `${call}(${quote}./${toName(source)}.js${quote})`;
        },
      );
      // Every line stays where it was.
      return { code: changed, map: null };
    },
  },
};

if (import.meta.main) await buildTool();
