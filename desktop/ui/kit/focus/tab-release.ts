/** The way out of what takes every Tab for itself: an editor, a terminal. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isLetterKey } from "./letter-keys.ts";

/** On macOS, Ctrl+M alone begins a new line. */
const needsShift = () => window.orvantaDesktop?.platform === "darwin";

export function readTabReleaseHint(): string {
  return translateDesktop("tabReleaseHint", { keys: needsShift() ? "Ctrl+Shift+M" : "Ctrl+M" });
}

/** After the keys that the hint names, the next Tab is the page's. The box within, which has the focus, says so. */
export function releaseTab(widget: HTMLElement, box: Element): void {
  box.ariaDescription = readTabReleaseHint();
  let isReleased = false;
  const hearKey = (event: KeyboardEvent) => {
    if (event.key === "Shift") return;
    const isLeaving = isReleased && event.key === "Tab";
    isReleased = event.ctrlKey && isLetterKey(event, "m") && (event.shiftKey || !needsShift());
    if (isReleased) event.preventDefault();
    if (isReleased || isLeaving) event.stopPropagation();
  };
  widget.addEventListener("keydown", hearKey, true);
}
