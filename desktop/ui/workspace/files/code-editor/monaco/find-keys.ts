import type { editor } from "monaco-editor/editor.js";
import { isFocusFree, isLetterKey } from "../../../../kit/focus/index.ts";

/**
 * Ctrl+F searches the file also from beside the editor, such as from the list of files. The browser's own search
 * would find nothing but the lines in sight.
 */
export function hearFindKeys(instance: editor.ICodeEditor): void {
  const hearKey = (event: KeyboardEvent) => {
    const isMac = window.orvantaDesktop?.platform === "darwin";
    const isFind = (isMac ? event.metaKey : event.ctrlKey) && isLetterKey(event, "f");
    if (!isFind || event.defaultPrevented || document.querySelector("dialog:modal")) return;
    if (isInOtherText(instance.getContainerDomNode())) return;
    event.preventDefault();
    instance.focus();
    instance.trigger("", "actions.find", undefined);
  };
  window.addEventListener("keydown", hearKey);
  instance.onDidDispose(() => window.removeEventListener("keydown", hearKey));
}

/**
 * What the assistant has said and what a run has logged is for the browser to search. A press on such words gives
 * nothing the focus, but takes the selection there.
 */
function isInOtherText(container: HTMLElement): boolean {
  const place = isFocusFree() ? getSelection()?.anchorNode?.parentElement : document.activeElement;
  const text = place?.closest("section, #workspace-developer-assistant-panel");
  return text ? !text.contains(container) : false;
}
