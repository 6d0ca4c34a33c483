/** Where the window is, as its address tells: a reload and the way back lead to the same places. */
export {
  followAddress,
  forgetLastPlace,
  pushDesktopRoute,
  replaceDesktopRoute,
} from "./address.ts";
export {
  buildRouteHash,
  buildWorkspaceHash,
  parseDesktopRoute,
  type DesktopRoute,
  type WorkspaceRoute,
} from "./routes.ts";
