/** Views and dialogs that are loaded when they are first shown. */
export { LateDialog, LateView } from "./late-view.tsx";
