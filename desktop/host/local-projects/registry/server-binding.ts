/*
 * Brings server URLs into one written form, and reads stored bindings by the same rule, except
 * that a bad URL throws in the first function and voids the whole binding in the second.
 */
import { isRecord } from "@orvanta/shared/json";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import type { LocalProjectServerBinding } from "../types.ts";

export function normalizeServerBindingUrl(value: string): string {
  const url = URL.parse(value.trim());
  if (!url || !["http:", "https:"].includes(url.protocol)) {
    throw new Error("Server URL must be a valid http(s) URL.");
  }
  return url.href.replace(/\/$/, "");
}

/** A stored binding, or nothing where it names no server project. */
export function normalizeLocalProjectServerBinding(
  value: unknown,
): LocalProjectServerBinding | undefined {
  if (!isRecord(value)) return undefined;
  const { projectId, serverUrl } = value;
  if (typeof projectId !== "string" || typeof serverUrl !== "string") return undefined;
  if (!isWorkflowUuid(projectId)) return undefined;
  try {
    return { projectId, serverUrl: normalizeServerBindingUrl(serverUrl) };
  } catch {
    return undefined;
  }
}
