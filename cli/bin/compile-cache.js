import module from "node:module";
import { homedir } from "node:os";

/**
 * Without a cache, every start would strip the types of every module again, which takes longer than
 * all that a small run does. Whoever may write there decides what runs, so it is never the folder for
 * temporary files, which all users share.
 */
export function keepCompiledModules() {
  const folder = `${import.meta.dirname}/../../node_modules/.cache/orvanta`;
  const { status } = module.enableCompileCache(folder);
  if (status === module.constants.compileCacheStatus.FAILED) {
    module.enableCompileCache(`${homedir()}/.cache/orvanta`);
  }
}
