#!/usr/bin/env node
import module from "node:module";
import { homedir } from "node:os";

if (process.features.typescript) {
  keepCompiledModules();
  const { runCommandLine } = await import("../src/index.ts");
  await runCommandLine();
} else {
  process.stderr.write(
    `Orvanta brings its own Node.js, but this is ${process.version}. Start it with: npx orvanta\n`,
  );
  process.exitCode = 1;
}

/**
 * Without a cache, every start would strip the types of every module again, which takes longer than
 * all that a small run does. Whoever may write there decides what runs, so it is never the folder for
 * temporary files, which all users share.
 */
function keepCompiledModules() {
  const folder = `${import.meta.dirname}/../../node_modules/.cache/orvanta`;
  const { status } = module.enableCompileCache(folder);
  if (status === module.constants.compileCacheStatus.FAILED) {
    module.enableCompileCache(`${homedir()}/.cache/orvanta`);
  }
}
