/**
 * What a run process needs of this library, and nothing that it doesn't: every run pays for what it
 * loads. `orvanta` itself offers the same and everything else.
 */
export { createWorkflowFailure } from "./core/errors/index.ts";
export type * from "./core/events/index.ts";
export type * from "./core/report/index.ts";
export { createSafeJsonReplacer } from "./core/run/index.ts";
export * from "./core/runner/index.ts";
export type * from "./core/tool-permissions/types.ts";
export type * from "./core/user-input/types.ts";
