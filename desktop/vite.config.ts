import path from "node:path";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import core from "../runtime/package.json" with { type: "json" };
import { changeCompiler } from "./ui/workspace/files/code-editor/monaco/compiler-changes.ts";

/**
 * The editor component's module that starts its language workers imports all of the component's features,
 * of which it uses none.
 */
const editorWithoutUnusedFeatures: Plugin = {
  name: "editor-without-unused-features",
  transform: {
    filter: { id: /monaco-editor\/esm\/vs\/internal\/common\/workers\.js$/ },
    handler: (code) => code.replaceAll(/^import '.+';$/gm, ""),
  },
};

/** The compiler runs in a thread of its own, which the build puts together apart from the page. */
const editorWithChangedCompiler: Plugin = {
  name: "editor-with-changed-compiler",
  transform: {
    filter: { id: /monaco-editor\/.*\/typescriptServices\.js$/ },
    handler: changeCompiler,
  },
};

/**
 * The first paint needs nothing but the page's own text: the style sheets stand behind it. The page's script
 * waits for them.
 */
const lateStyleSheets: Plugin = {
  name: "late-style-sheets",
  transformIndexHtml: {
    order: "post",
    handler(html) {
      const links = html.match(/ *<link rel="stylesheet".*>\n/g) ?? [];
      const page = links.reduce((text, link) => text.replace(link, ""), html);
      return page.replace("</body>", `${links.join("")}</body>`);
    },
  },
};

/**
 * What a screen says of a piece of the kit wins over what the piece says itself, in whatever order the files
 * of the page are loaded.
 */
const kitLayer: Plugin = {
  name: "kit-layer",
  enforce: "pre",
  transform: {
    filter: { id: /\/ui\/kit\/.*\.module\.css$/ },
    // Each file tells the order: nobody knows which of them is read first.
    handler: (code) => `@layer base, kit;\n@layer kit {\n${code}}`,
  },
};

/** Builds the page into `desktop/dist/ui`, from where the host serves it. */
export default defineConfig({
  root: path.join(import.meta.dirname, "ui"),
  define: { __CORE_VERSION__: JSON.stringify(core.version) },
  plugins: [react(), kitLayer, editorWithoutUnusedFeatures, lateStyleSheets],
  worker: { plugins: () => [editorWithChangedCompiler] },
  build: {
    outDir: path.join(import.meta.dirname, "dist", "ui"),
    emptyOutDir: true,
    target: "chrome135",
    chunkSizeWarningLimit: 4000,
  },
  server: { port: 5199, strictPort: true, hmr: { protocol: "ws", host: "localhost" } },
});
