/** Panes that scroll: those that stay at their end while their content grows, and those within others. */
export { AutoFollowScrollShell, useAutoFollowScroll } from "./auto-follow-scroll.tsx";
export { chainWheel } from "./chain-wheel.ts";
