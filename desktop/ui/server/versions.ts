import type { WorkflowVersionEntry } from "../model/projects/index.ts";
import type { WorkflowVersionSummary } from "./endpoints/index.ts";

/** The versions that can be used; the server also lists those that it has taken back. */
export function getVersionEntries({ versions }: WorkflowVersionSummary): WorkflowVersionEntry[] {
  return versions.filter(({ status = "online" }) => status === "online");
}

/** What a project can be read and run as, for a list to choose from. */
export function getVersionOptions(
  summary: WorkflowVersionSummary,
): { value: string; label: string }[] {
  const { latest } = summary;
  return [
    { value: "draft", label: "draft" },
    ...(latest ? [{ value: "latest", label: `latest (${latest})` }] : []),
    ...getVersionEntries(summary).map(({ version }) => ({ value: version, label: version })),
  ];
}
