import { OVERLAYS, readTabStops } from "./focusable.ts";

interface OverlayTabExit {
  /** What opened the overlay. */
  anchor: HTMLElement | null | undefined;
  container: HTMLElement;
  backwards: boolean;
}

/** Where Tab leads out of an overlay: on from what opened it, wherever the overlay itself is drawn. */
export function findOverlayTabExitTarget(exit: OverlayTabExit): HTMLElement | null | undefined {
  const { anchor, container, backwards } = exit;
  // Another overlay that holds this one stays open, and keeps the focus.
  const reachable = container.parentElement?.closest(OVERLAYS) ?? document.body;
  const stops = readTabStops(reachable).filter((element) => !container.contains(element));
  if (stops.length === 0) return anchor;
  if (!anchor?.isConnected) return stops.at(backwards ? -1 : 0);

  const side = backwards ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const beyond = stops.filter(
    (element) => element !== anchor && anchor.compareDocumentPosition(element) & side,
  );
  return beyond.at(backwards ? -1 : 0) ?? anchor;
}
