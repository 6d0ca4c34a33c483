/** Runs the workflows of local projects, and keeps what became of them. */
export { runLocalProject } from "./run-process.ts";
export {
  cancelLocalWorkflowUserInput,
  startLocalRun,
  storeLocalRun,
  submitLocalWorkflowUserInput,
} from "./run-requests.ts";
export type * from "./types.ts";
