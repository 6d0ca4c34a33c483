import { useLayoutEffect, useState } from "react";

/** Everything that is open above the page, the topmost last. Only that one hears the keyboard. */
export const overlayFocusLayers: object[] = [];

/** Answers whether this overlay is the topmost at the moment. */
export function useOverlayFocusLayer(): () => boolean {
  const [layer] = useState(() => ({}));
  useLayoutEffect(() => {
    overlayFocusLayers.push(layer);
    return () => {
      overlayFocusLayers.splice(overlayFocusLayers.lastIndexOf(layer), 1);
    };
  }, [layer]);
  return () => overlayFocusLayers.at(-1) === layer;
}
