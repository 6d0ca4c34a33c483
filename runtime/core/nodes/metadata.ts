import { readTrimmedString } from "@orvanta/shared/json";
import type { WorkflowNodeMetadata } from "./types.ts";

/** What a node tells about itself in events and reports; keys that are not named here are dropped. */
export function createWorkflowNodeMetadata(
  metadata: Record<string, unknown> | undefined,
  fallback: { type: string; title: string; version?: string },
): WorkflowNodeMetadata {
  return {
    type: readTrimmedString(metadata?.type) ?? fallback.type,
    title: readTrimmedString(metadata?.title) ?? fallback.title,
    version: readTrimmedString(metadata?.version) ?? fallback.version ?? "1.0.0",
  };
}
