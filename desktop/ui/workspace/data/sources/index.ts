/** How the data of a project is asked for, wherever it lies. */
export { askLocally, findLocally } from "./local-answer.ts";
export { useProjectDataSource, type ProjectDataSource } from "./project-source.ts";
export { RequestChannel, type Answer } from "./request-channel.ts";
export { askServer } from "./server-answer.ts";
