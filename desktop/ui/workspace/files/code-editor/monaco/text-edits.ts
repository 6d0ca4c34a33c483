import type { IRange } from "monaco-editor/editor.js";
// @ts-expect-error The component has no types for this part of it.
import { linesDiffComputers } from "monaco-editor/editor/common/diff/linesDiffComputers.js";

interface TextEdit {
  range: IRange;
  text: string;
}

/** The user may be typing. What differs by then in more places becomes one edit. */
const MOST_MS = 100;

/** What leads from one text to another, place by place: a cursor stays with the words around it. */
export function listEdits(oldLines: string[], newLines: string[]): TextEdit[] {
  const most = Math.min(oldLines.length, newLines.length) - 1;
  let start = 0;
  while (start < most && oldLines[start] === newLines[start]) start++;
  let end = 0;
  while (end < most - start && oldLines.at(-1 - end) === newLines.at(-1 - end)) end++;
  // Lines are added before the next one. At the end of the last one, they would take along a cursor there.
  if (end > 0) end--;

  const changed = newLines.slice(start, newLines.length - end);
  const { changes } = linesDiffComputers
    .getDefault()
    .computeDiff(oldLines.slice(start, oldLines.length - end), changed, {
      ignoreTrimWhitespace: false,
      maxComputationTimeMs: MOST_MS,
      computeMoves: false,
    }) as { changes: { innerChanges: { originalRange: IRange; modifiedRange: IRange }[] }[] };
  return changes
    .flatMap(({ innerChanges }) => innerChanges)
    .map(({ originalRange, modifiedRange }) => ({
      range: {
        ...originalRange,
        startLineNumber: originalRange.startLineNumber + start,
        endLineNumber: originalRange.endLineNumber + start,
      },
      text: readRange(changed, modifiedRange),
    }));
}

function readRange(lines: string[], range: IRange): string {
  const found = lines.slice(range.startLineNumber - 1, range.endLineNumber);
  found.push(found.pop()!.slice(0, range.endColumn - 1));
  return found.join("\n").slice(range.startColumn - 1);
}
