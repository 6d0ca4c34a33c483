import { focusWithoutScrolling, overlayFocusLayers } from "../../kit/focus/index.ts";

interface Cover {
  overlay: HTMLDialogElement;
  /** Keeps the focus. */
  status: HTMLElement;
  resolveFocusAfterClose: () => HTMLElement | null;
}

/**
 * Lays the overlay above everything, also above dialogs that open later: what lies under the topmost modal
 * dialog is dead, and only the topmost overlay hears keys. Answers how to take it away again.
 */
export function coverWindow({ overlay, status, resolveFocusAfterClose }: Cover): () => void {
  const focusedBefore = document.activeElement;
  const layer = {};

  function cover(): void {
    removeLayer();
    overlayFocusLayers.push(layer);
    overlay.close();
    overlay.showModal();
    keepFocus();
  }
  function removeLayer(): void {
    const place = overlayFocusLayers.indexOf(layer);
    if (place !== -1) overlayFocusLayers.splice(place, 1);
  }
  const keepFocus = () => status.focus({ preventScroll: true });
  const holdTab = (event: KeyboardEvent) => {
    if (event.key !== "Tab") return;
    event.preventDefault();
    keepFocus();
  };

  const giveBackFocus = () => focusWithoutScrolling(resolveFocusAfterClose() ?? focusedBefore);

  cover();
  const watcher = new MutationObserver((changes) => {
    const others = changes.map(({ target }) => target).filter((target) => target !== overlay);
    if (others.some((target) => target instanceof HTMLDialogElement && target.open)) cover();
  });
  watcher.observe(document.body, { subtree: true, attributeFilter: ["open"] });
  window.addEventListener("keydown", holdTab, true);
  return () => {
    watcher.disconnect();
    window.removeEventListener("keydown", holdTab, true);
    removeLayer();
    overlay.close();
    giveBackFocus();
    // The card of a project that could not be opened can have it only when all is drawn.
    queueMicrotask(() => {
      if (document.activeElement === document.body) giveBackFocus();
    });
  };
}
