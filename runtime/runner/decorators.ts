import { API, ModuleKind, ScriptTarget } from "typescript/sync";

/** Neither the script runtime nor the usual transformer knows decorators; the compiler itself does. */
export function transformDecorators(file: string, source: string): string {
  using compiler = new API();
  const compilerOptions = {
    target: ScriptTarget.ES2022,
    module: ModuleKind.ESNext,
    inlineSourceMap: true,
  };
  return compiler.transpileModule(source, { fileName: file, compilerOptions }).outputText;
}
