/** Everything that needs a syntax tree. To enter here loads the parser. */
export { analyzeScripts } from "./analyze.ts";
export { readExecutorDeclarations } from "./executor-declarations.ts";
