import type { KeyboardEvent } from "react";

/**
 * Whether Enter was pressed to be done, and not for a new line or a word that an input method has offered.
 * Some of those tell it by the key's code alone.
 */
export function isEnter({ key, shiftKey, altKey, nativeEvent }: KeyboardEvent): boolean {
  const isComposing = nativeEvent.isComposing || nativeEvent.keyCode === 229;
  return key === "Enter" && !shiftKey && !altKey && !isComposing;
}
