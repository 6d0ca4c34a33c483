/** The way from one file to a place in another, such as to where something is defined. */
import { editor, Range, type IPosition, type IRange } from "monaco-editor/editor.js";
import { setSelectedFilePath, useDesktopStore } from "../../../../store/index.ts";
import { readFilePath } from "./language-services.ts";

/** Where the next editor begins, if it is for this file. */
let destination: { path: string; range: IRange } | undefined;

editor.registerEditorOpener({
  async openCodeEditor(source, address, place = { lineNumber: 1, column: 1 }) {
    const path = readFilePath(address);
    if (path === undefined) {
      // A type library has no editor of its own.
      source.trigger("", "editor.action.peekDefinition", undefined);
      return true;
    }
    destination = { path, range: toRange(place) };
    await setSelectedFilePath(path);
    // The user may have stayed with what is not saved.
    if (useDesktopStore.getState().selectedFilePath !== path) destination = undefined;
    return true;
  },
});

// The component shows such places in an editor within the editor. What is typed there would reach no file.
editor.onDidCreateEditor((created) => {
  if (!("getParentEditor" in created)) return;
  queueMicrotask(() => created.updateOptions({ readOnly: true }));
});

function toRange(place: IRange | IPosition): IRange {
  return "lineNumber" in place ? Range.fromPositions(place) : place;
}

/** To be called with each new editor. */
export function goToDestination(opened: editor.ICodeEditor, path: string): void {
  if (destination?.path !== path) return;
  const { range } = destination;
  destination = undefined;
  opened.setSelection(range);
  opened.revealRangeInCenter(range);
  opened.focus();
}
