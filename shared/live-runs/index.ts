/**
 * What the events of a run do to its record and to the message that it answers in a conversation: one
 * rule for the host, which keeps them, and for the page, which shows them.
 */
export * from "./answer/index.ts";
export * from "./output/index.ts";
export * from "./run/index.ts";
export type * from "./types.ts";
