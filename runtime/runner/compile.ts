import { API, JsxEmit, ModuleKind, ScriptTarget } from "typescript/sync";
import { inlineSourceMap } from "./source-map.ts";

/**
 * The compiler takes longer than the usual transformer, but it knows decorators, and it is signed: systems
 * that refuse the transformer let it start.
 */
export function compileTypeScript(file: string, source: string): string {
  using compiler = new API();
  const compilerOptions = {
    target: ScriptTarget.ES2022,
    module: ModuleKind.ESNext,
    jsx: JsxEmit.ReactJSX,
    sourceMap: true,
  };
  const options = { fileName: file, compilerOptions, reportDiagnostics: true };
  const result = compiler.transpileModule(source, options);
  const { outputText, sourceMapText = "{}", diagnostics: [error] = [] } = result;
  if (!error) return inlineSourceMap(outputText, JSON.parse(sourceMapText), source);
  const { line, character } = error.startPosition!;
  throw new SyntaxError(`${file}:${line + 1}:${character + 1}: ${error.text}`);
}
