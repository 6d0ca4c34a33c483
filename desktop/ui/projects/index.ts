/** The projects of the page: their list, their structure, their tools, and what the tool says of them. */
export * from "./cli-response.ts";
export * from "./entrypoint-scope.ts";
export * from "./local-lists.ts";
export * from "./rebind-workflow-id.ts";
export * from "./structure.ts";
export * from "./summaries.ts";
export * from "./tool-permissions.ts";
export type * from "./types.ts";
