/** The managed files of runs. */
export { createRunFileHandlers } from "./handlers.ts";
