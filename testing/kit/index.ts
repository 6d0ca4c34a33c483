/** A page with every piece of the page's kit, in a browser without a screen. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { build } from "vite";
import { createPageServer } from "../../desktop/host/application/page-files.ts";
import { createDesktopShell } from "../../desktop/shell/index.ts";
import { createScriptedShell } from "../../desktop/shell/scripted-shell.testing.ts";
import { TestPage } from "../page/index.ts";

export interface KitPage extends AsyncDisposable {
  page: TestPage;
}

/** As it is written, or as it ships: only that one is to be measured. */
export async function openKitPage(
  mode: "development" | "production" = "development",
): Promise<KitPage> {
  const folder = await mkdtemp(path.join(tmpdir(), "orvanta-kit-"));
  const pageFolder = path.join(folder, "page");
  await build({
    configFile: path.resolve(import.meta.dirname, "../../desktop/vite.config.ts"),
    root: path.join(import.meta.dirname, "page"),
    publicDir: path.resolve(import.meta.dirname, "../../desktop/ui/public"),
    logLevel: "error",
    // In development, React runs every effect twice, and says in the console what is wrong.
    define: { "process.env.NODE_ENV": JSON.stringify(mode) },
    build: { outDir: pageFolder },
  });
  const browser = createDesktopShell({ name: "orvanta", headless: true });
  await browser.claimInstance(path.join(folder, "user-data"));
  const window = browser.createWindow({
    title: "Kit",
    width: 1440,
    height: 900,
    minWidth: 960,
    minHeight: 640,
    background: { light: "#ffffff", dark: "#000000" },
    page: {
      servePage: createPageServer(pageFolder),
      // Its bridge is that of a system that does not drag windows by itself.
      preload: `() => {
        window.moves = [];
        window.orvantaDesktop = { platform: "darwin", moveWindowBy: (x, y) => moves.push([x, y]) };
      }`,
      startArguments: [],
      operations: () => undefined,
    },
  });
  await window.loaded;
  return {
    page: new TestPage(createScriptedShell({ home: folder, languages: ["en"] }), () => window),
    async [Symbol.asyncDispose]() {
      await window.close();
      await rm(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
    },
  };
}
