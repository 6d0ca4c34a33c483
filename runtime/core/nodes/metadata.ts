import type { WorkflowNodeMetadata } from "./types.ts";

/** What a node tells about itself in events and reports; keys that are not named here are dropped. */
export function createWorkflowNodeMetadata(
  metadata: Record<string, unknown> | undefined,
  fallback: { type: string; title: string; version?: string },
): WorkflowNodeMetadata {
  return {
    type: readText(metadata?.type) ?? fallback.type,
    title: readText(metadata?.title) ?? fallback.title,
    version: readText(metadata?.version) ?? fallback.version ?? "1.0.0",
  };
}

/** The trimmed text, when there is any. */
export function readText(value: unknown): string | undefined {
  return typeof value === "string" ? value.trim() || undefined : undefined;
}
