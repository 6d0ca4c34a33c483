/**
 * Builds the command-line tool with the library into a few files when their sources changed. Every run of
 * a workflow starts a process, and most of its start goes into finding and loading modules.
 */
import { globSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import type { Plugin } from "rolldown";
import { importNative } from "./import-native.ts";
import { isOutdated, root } from "./is-outdated.ts";

const SOURCES = [
  "cli/{bin,src}/**/*",
  "{runtime,shared}/**/*.ts",
  "runtime/package.json",
  "scripts/build-tool.ts",
  "package-lock.json",
];

/** Prints nothing: what the application prints may be read by a program. */
export async function buildTool(): Promise<void> {
  if (isOutdated("cli/out/package.json", SOURCES)) await writeTool(path.join(root, "cli", "out"));
}

export async function writeTool(folder: string): Promise<void> {
  const { build } = await importNative(import("rolldown"));
  const library = JSON.parse(readFileSync(path.join(root, "runtime", "package.json"), "utf8"));
  const doors = Object.entries<string>(library.exports).map(([door, source]) => ({
    door,
    name: `door-${path.basename(door.replace(/^\.$/, "index"))}`,
    source: path.join(root, "runtime", source),
  }));
  await build({
    input: {
      index: path.join(root, "cli", "bin", "orvanta.js"),
      ...Object.fromEntries(doors.map(({ name, source }) => [name, source])),
    },
    platform: "node",
    external: [/^typescript\b/, "oxc-transform"],
    plugins: [lateModules],
    logLevel: "warn",
    output: {
      dir: folder,
      // Modules find each other, and the library its own folder, by their place: one for all of them.
      entryFileNames: ({ name }) => (name === "index" ? "index.js" : "chunks/[name].js"),
      chunkFileNames: "chunks/[name].js",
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
  // that run it. Written last, because a build that was interrupted is none.
  const { name, version, type, dependencies } = library;
  const exports = Object.fromEntries(doors.map(({ door, name }) => [door, `./chunks/${name}.js`]));
  writeFileSync(
    path.join(folder, "package.json"),
    JSON.stringify({ name, version, type, exports, dependencies }),
  );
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
      return code.replace(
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
    },
  },
};

if (import.meta.main) await buildTool();
