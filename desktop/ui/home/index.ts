/** The first page: what the user can open, and what has run last. */
export { HomePage } from "./home-page.tsx";
export { findTaskTarget, type RecentRunTask } from "./recent-tasks/index.ts";
