import { focusWithoutScrolling, isFocusFree, overlayFocusLayers } from "../../kit/focus/index.ts";

interface Cover {
  overlay: HTMLDialogElement;
  /** Has the focus first. */
  status: HTMLElement;
  /** Tab leads there, and nowhere else. */
  cancelButton: HTMLElement;
  onCancel(): void;
  resolveFocusAfterClose: () => HTMLElement | null;
}

/**
 * Lays the overlay above everything, also above dialogs that open later: what lies under the topmost modal
 * dialog is dead, and only the topmost overlay hears keys. Answers how to take it away again.
 */
export function coverWindow(parts: Cover): () => void {
  const { overlay, status, cancelButton, onCancel, resolveFocusAfterClose } = parts;
  const focusedBefore = document.activeElement;
  const layer = {};

  function cover(): void {
    removeLayer();
    overlayFocusLayers.push(layer);
    overlay.close();
    overlay.showModal();
    status.focus({ preventScroll: true });
  }
  function removeLayer(): void {
    const place = overlayFocusLayers.indexOf(layer);
    if (place !== -1) overlayFocusLayers.splice(place, 1);
  }
  const hearKey = (event: KeyboardEvent) => {
    if (event.key !== "Tab" && event.key !== "Escape") return;
    event.preventDefault();
    // What lies below may hear keys again as soon as the overlay is gone.
    event.stopImmediatePropagation();
    if (event.key === "Tab") cancelButton.focus({ preventScroll: true });
    else onCancel();
  };

  const giveBackFocus = () => focusWithoutScrolling(resolveFocusAfterClose() ?? focusedBefore);

  cover();
  const watcher = new MutationObserver((changes) => {
    const others = changes.map(({ target }) => target).filter((target) => target !== overlay);
    if (others.some((target) => target instanceof HTMLDialogElement && target.open)) cover();
  });
  watcher.observe(document.body, { subtree: true, attributeFilter: ["open"] });
  window.addEventListener("keydown", hearKey, true);
  return () => {
    watcher.disconnect();
    window.removeEventListener("keydown", hearKey, true);
    removeLayer();
    overlay.close();
    giveBackFocus();
    // The card of a project that could not be opened can have it only when all is drawn.
    queueMicrotask(() => {
      if (isFocusFree()) giveBackFocus();
    });
  };
}
