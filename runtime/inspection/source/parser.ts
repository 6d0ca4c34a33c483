import type { SourceFile } from "typescript/ast";
import { API, ScriptKind } from "typescript/sync";

export { ScriptKind };

interface ParsedText {
  text: string;
  scriptKind?: ScriptKind;
}

/**
 * Parses texts with the compiler's own parser, which runs as a process of its own meanwhile. Texts
 * with syntax errors have a tree, too. A tree is gone after its turn: keeping them all would make
 * both sides collect garbage for longer than they parse.
 */
export function readSyntaxTrees<Source extends ParsedText, Result>(
  sources: readonly Source[],
  read: (tree: SourceFile, source: Source) => Result,
): Result[] {
  using parser = new API();
  return sources.map((source, index) => {
    const { text, scriptKind = ScriptKind.TS } = source;
    // The name only tells texts apart; the parser reads no file.
    using parsed = parser.createSourceFile(`/${index}.ts`, text, { scriptKind });
    return read(parsed.sourceFile, source);
  });
}
