import type { MouseEvent, PointerEvent as ReactPointerEvent } from "react";
import { OVERLAYS } from "../focus/index.ts";

/** So far the pointer must travel, on either axis, for a press to become a drag. */
const DRAG_THRESHOLD_PX = 2;
/** The click that ends a drag comes within this time. */
const CLICK_SUPPRESSION_MS = 200;

/**
 * What makes an element a title bar: the window is dragged by it where the system does not do so, which is on
 * macOS. It sees presses before the controls in the bar do, and leaves them their clicks.
 */
export const windowTitlebar = {
  onPointerDownCapture: handleWindowTitlebarPointerDown,
  onClickCapture: handleWindowTitlebarClick,
} as const;

interface WindowDrag {
  pointerId: number;
  /** On the screen: the window itself moves. */
  lastX: number;
  lastY: number;
  moved: boolean;
}

let dragState: WindowDrag | null = null;
let suppressNextClick = false;
let suppressionTimer: ReturnType<typeof setTimeout> | undefined;

function handleWindowTitlebarPointerDown(event: ReactPointerEvent): void {
  if (event.button !== 0 || window.orvantaDesktop?.platform !== "darwin") return;
  // What opens above the page may belong to a control of the bar, and hears its presses.
  if ((event.target as Element).closest(OVERLAYS)) return;
  removeWindowDragListeners();
  const { pointerId, screenX, screenY } = event;
  dragState = { pointerId, lastX: screenX, lastY: screenY, moved: false };
  window.addEventListener("pointermove", handleWindowPointerMove, true);
  window.addEventListener("pointerup", handleWindowPointerEnd, true);
  window.addEventListener("pointercancel", handleWindowPointerEnd, true);
}

function handleWindowPointerMove(event: PointerEvent): void {
  if (event.pointerId !== dragState?.pointerId) return;
  const x = event.screenX - dragState.lastX;
  const y = event.screenY - dragState.lastY;
  if (!dragState.moved && Math.max(Math.abs(x), Math.abs(y)) < DRAG_THRESHOLD_PX) return;
  dragState = { ...dragState, lastX: event.screenX, lastY: event.screenY, moved: true };
  window.orvantaDesktop.moveWindowBy(x, y);
  consume(event);
}

function handleWindowPointerEnd(event: PointerEvent): void {
  if (event.pointerId !== dragState?.pointerId) return;
  const { moved } = dragState;
  dragState = null;
  removeWindowDragListeners();
  if (!moved) return;
  suppressClickBriefly();
  consume(event);
}

function removeWindowDragListeners(): void {
  window.removeEventListener("pointermove", handleWindowPointerMove, true);
  window.removeEventListener("pointerup", handleWindowPointerEnd, true);
  window.removeEventListener("pointercancel", handleWindowPointerEnd, true);
}

/** A drag that began on a button must not press it. */
function suppressClickBriefly(): void {
  clearClickSuppression();
  suppressNextClick = true;
  suppressionTimer = setTimeout(clearClickSuppression, CLICK_SUPPRESSION_MS);
}

function clearClickSuppression(): void {
  suppressNextClick = false;
  clearTimeout(suppressionTimer);
}

function handleWindowTitlebarClick(event: MouseEvent): void {
  if (!suppressNextClick) return;
  clearClickSuppression();
  consume(event);
}

function consume(event: Pick<Event, "preventDefault" | "stopPropagation">): void {
  event.preventDefault();
  event.stopPropagation();
}
