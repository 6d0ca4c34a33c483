/** Panes that stay at their end while their content grows. */
export { AutoFollowScrollShell, useAutoFollowScroll } from "./auto-follow-scroll.tsx";
