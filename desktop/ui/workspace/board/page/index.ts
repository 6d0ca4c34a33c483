/** The page of a board in its frame, and all that it may do there. */
export { BoardFrame } from "./board-frame.ts";
export { BoardPageView } from "./board-page-view.tsx";
