/** Starts the desktop application from its sources. */
import { enableCompileCache } from "node:module";
import path from "node:path";
import { buildPage } from "./build-page.ts";
import { buildTool } from "./build-tool.ts";

enableCompileCache(path.join(import.meta.dirname, "..", "node_modules", ".cache", "orvanta"));
await Promise.all([buildPage(), buildTool()]);
await import("../desktop/host/main.ts");
