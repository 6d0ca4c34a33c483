/** The address of the page. It outlives the window: the next one begins where the user worked last. */
import { readStoredText, storeText } from "@orvanta/shared/browser-storage";
import { buildRouteHash, parseDesktopRoute, type DesktopRoute } from "./routes.ts";

const LAST_PLACE_STORAGE_KEY = "orvanta.desktop.last-place";

/**
 * Goes to a route as the user asks, with a new entry in the history; the window follows the address.
 * False when the address shows it already: then whoever wants to enter it must do so themselves.
 */
export function pushDesktopRoute(route: DesktopRoute): boolean {
  const hash = buildRouteHash(route);
  if (hash === location.hash) return false;
  location.hash = hash;
  return true;
}

/** Corrects what the address shows. Nothing is entered by it. */
export function replaceDesktopRoute(route: DesktopRoute): void {
  const hash = buildRouteHash(route);
  if (hash !== location.hash) history.replaceState(null, "", hash);
  if (route.view !== "settings") storeText(LAST_PLACE_STORAGE_KEY, hash);
}

/** It is gone: the next window begins at home. */
export function forgetLastPlace(): void {
  storeText(LAST_PLACE_STORAGE_KEY, buildRouteHash({ view: "home" }));
}

/** Enters the route of the address whenever it changes, and at once: the answer settles with that. */
export function followAddress(enter: (route: DesktopRoute) => Promise<void>): Promise<void> {
  const follow = (hash: string) => {
    const route = parseDesktopRoute(hash);
    replaceDesktopRoute(route);
    return enter(route);
  };
  window.addEventListener("hashchange", () => void follow(location.hash));
  return follow(location.hash || (readStoredText(LAST_PLACE_STORAGE_KEY) ?? ""));
}
