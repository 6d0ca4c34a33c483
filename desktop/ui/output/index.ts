/** What a run shows to the user: its output items, how they grow, and how a failure is told. */
export type {
  WorkflowOutputItem,
  WorkflowOutputItemChunk,
  WorkflowOutputPayload,
} from "@orvanta/shared/output-items";
export * from "./failure-item.ts";
export * from "./growing-items.ts";
export * from "./output-events.ts";
export * from "./output-item.ts";
export * from "./output-text.ts";
