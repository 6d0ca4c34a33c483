import type { KeyboardEvent as PageKeyboardEvent } from "react";

/** Whether an input method takes the key, for a word that it offers. Some tell it by the key's code alone. */
export function isComposing(event: KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229;
}

/** Whether Enter was pressed to be done, and not for a new line or for a word that an input method offers. */
export function isEnter({ key, shiftKey, nativeEvent }: PageKeyboardEvent): boolean {
  return key === "Enter" && !shiftKey && !isComposing(nativeEvent);
}

/** Where an input method has begun a word. */
let composed: EventTarget | null = null;
document.addEventListener("compositionstart", ({ target }) => (composed = target), true);
document.addEventListener("compositionend", () => (composed = null), true);

/** Whether an input method is writing a word, which breaks when its field gets another value. */
export function isWriting(): boolean {
  // A field that has left the page is never told of the word's end.
  return composed !== null && composed === document.activeElement;
}
