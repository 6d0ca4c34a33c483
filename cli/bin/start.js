/** Runs the command line: from its sources as it stands here, and as the entry of the built tool. */
import { keepCompiledModules } from "./compile-cache.js";

keepCompiledModules();
const { runCommandLine } = await import("../src/index.ts");
await runCommandLine();
