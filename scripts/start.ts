/** Starts the desktop application from its sources. */
import { enableCompileCache } from "node:module";
import path from "node:path";
import { buildPage } from "./build-page.ts";
import { buildTool } from "./build-tool.ts";

enableCompileCache(path.join(import.meta.dirname, "..", "node_modules", ".cache", "orvanta"));
/**
 * A static import would load before the cache is on, and the application's modules would then be
 * compiled without it.
 */
const { main } = await import("../desktop/host/main.ts");
await main(() => Promise.all([buildPage(), buildTool()]));
