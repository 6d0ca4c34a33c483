/** Views that are loaded when they are first shown. */
export { LateView } from "./late-view.tsx";
