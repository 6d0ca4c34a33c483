/** Where the keyboard's focus goes: within a list, and while something is open above the page. */
export { useCaretAtEnd } from "./caret-at-end.ts";
export { isComposing, isEnter, isWriting } from "./composition.ts";
export { useExclusiveWork } from "./exclusive-work.ts";
export { useFocusAfterWork, useOwnFocusAfterWork } from "./focus-after-work.ts";
export { focusWithoutScrolling, OVERLAYS } from "./focusable.ts";
export type { ElementRef } from "./initial-and-return-focus.ts";
export { overlayFocusLayers } from "./layers.ts";
export { isFocusFree, readFocused } from "./last-focused.ts";
export { isLetterKey } from "./letter-keys.ts";
export { findNextPlace, walkWithinEnds } from "./list-keys.ts";
export { useMenuFocus } from "./menu-focus.ts";
export { useModalFocus } from "./modal-focus.ts";
export { useReturnFocus } from "./return-focus.ts";
export { readTabReleaseHint, releaseTab } from "./tab-release.ts";
