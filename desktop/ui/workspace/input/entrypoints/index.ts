/** What a new run is started with: every entrypoint of a project, and its input. */
export { InputTab } from "./input-tab.tsx";
export { IssueList } from "./issue-list.tsx";
