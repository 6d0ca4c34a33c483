/** Views and dialogs that are loaded when they are first shown. */
export { LateDialog, LateView } from "./late-view.tsx";
export { LateViews } from "./late-views.ts";
export { ViewBoundary } from "./view-boundary.tsx";
