import { createRequire } from "node:module";
import type * as SourceAnalysis from "./index.ts";

const require = createRequire(import.meta.url);

/**
 * Loads what needs a syntax tree. It takes longer than a small run, so it waits until there is a text
 * to parse; and since inspections are synchronous, it can't be an import.
 */
export function loadSourceAnalysis(): typeof SourceAnalysis {
  return require("./index.ts") as typeof SourceAnalysis;
}
