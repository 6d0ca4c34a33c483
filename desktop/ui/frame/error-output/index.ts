/** Tells of failures wherever the user is. */
export { ErrorOutput } from "./error-output.tsx";
