/** Starts the desktop application from its sources. */
import { keepCompiledModules } from "../cli/bin/compile-cache.js";

keepCompiledModules();
const { main } = await import("../desktop/host/main.ts");
await main(async () => {
  const { buildApart } = await import("./build-apart.ts");
  await buildApart();
});
