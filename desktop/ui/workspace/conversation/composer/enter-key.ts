import type { KeyboardEvent } from "react";
import { isComposing } from "../../../kit/focus/index.ts";

/** Whether Enter was pressed to be done, and not for a new line or for a word that an input method offers. */
export function isEnter({ key, shiftKey, altKey, nativeEvent }: KeyboardEvent): boolean {
  return key === "Enter" && !shiftKey && !altKey && !isComposing(nativeEvent);
}
