import { isRecord, readTrimmedString } from "../json/index.ts";

/** What the developer assistant works on. */
export type WorkspaceTarget =
  { kind: "project"; projectId: string } | { kind: "folder"; folderId: string };

/** What a run of the assistant works on, from the `external` of its record. */
export function readAssistantTarget(external: unknown): WorkspaceTarget | undefined {
  if (!isRecord(external)) return undefined;
  const target = isRecord(external.assistantTarget) ? external.assistantTarget : {};
  const projectId = target.kind === "project" && readTrimmedString(target.projectId);
  if (projectId) return { kind: "project", projectId };
  const folderId = target.kind === "folder" && readTrimmedString(target.folderId);
  if (folderId) return { kind: "folder", folderId };
  const olderProjectId = readTrimmedString(external.assistantTargetProjectId);
  return olderProjectId ? { kind: "project", projectId: olderProjectId } : undefined;
}
