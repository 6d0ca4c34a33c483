/** One project as it stands in the registry file, and as the host hands it out. */
import { isRecord, readRawString } from "@orvanta/shared/json";
import { normalizeProjectCardMetadata } from "@orvanta/shared/project-card";
import { createDefaultWorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { ProjectPackageMetadata } from "@orvanta/shared/project-package";
import {
  getWorkflowProjectTypeDefinition,
  isWorkflowProjectType,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";
import { WORKFLOW_ID_PATTERN } from "@orvanta/shared/workflow-ids";
import type {
  LocalProjectCapabilities,
  LocalProjectOrigin,
  LocalProjectSummary,
} from "../types.ts";
import { findBuiltinProjectMarks } from "../builtin-marks.ts";
import { readPlace } from "./removed-projects.ts";
import { normalizeLocalProjectServerBinding } from "./server-binding.ts";

/** Reads a stored record; one that lacks what every project has is no project. */
export function normalizeLocalProjectSummary(value: unknown): LocalProjectSummary | undefined {
  // A list, a string or null in the place of a record ends here, before any field is taken from
  // it.
  if (!isRecord(value)) return undefined;
  const { id, name, version, projectType, folderPath, dirty, importedAt, updatedAt } = value;
  // These eight fields have no fallback. One that is missing or of another type, such as a number
  // as `name`, drops the whole record, while the fields further down are repaired or left
  // undefined one by one.
  if (
    typeof id !== "string" ||
    typeof name !== "string" ||
    typeof version !== "string" ||
    typeof folderPath !== "string" ||
    typeof dirty !== "boolean" ||
    typeof importedAt !== "string" ||
    typeof updatedAt !== "string" ||
    !isWorkflowProjectType(projectType)
  ) {
    return undefined;
  }
  // Only the exact text "builtin" counts. A record with the origin "system" is read as the user's
  // own, with the rights that go with it.
  const origin = value.origin === "builtin" ? "builtin" : "user";
  const { packageId, kanbanPreviewRevision, homeVisible } = value;
  // `builtinId` and `dataNamespace` are taken from this object, so a user record that carries them
  // loses both.
  const builtin = origin === "builtin" ? value : {};
  // Built field by field, so stored fields unknown here are dropped. A `packageId` of null stays
  // null, but a missing or malformed one, such as "b c", gives way to the project's own id.
  // `requiresLogin` starts as false whatever was stored, until `withPackageMetadata` sets it.
  return {
    id,
    packageId: packageId === null || isWorkflowId(packageId) ? packageId : id,
    ...(Array.isArray(value.formerIds) && { formerIds: value.formerIds.filter(isWorkflowId) }),
    name,
    version,
    projectType,
    folderPath,
    ...readPlace(value),
    dirty,
    importedAt,
    updatedAt,
    kanbanPreviewRevision:
      typeof kanbanPreviewRevision === "number" ? kanbanPreviewRevision : undefined,
    origin,
    builtinId: readRawString(builtin.builtinId),
    homeVisible: typeof homeVisible === "boolean" ? homeVisible : true,
    dataNamespace: readRawString(builtin.dataNamespace),
    serverBinding: normalizeLocalProjectServerBinding(value.serverBinding),
    pendingServerBinding: normalizeLocalProjectServerBinding(value.pendingServerBinding),
    assistantLinkedProjectIds: normalizeAssistantLinkedProjectIds(value.assistantLinkedProjectIds),
    assistantLinkedFolderIds: normalizeAssistantLinkedProjectIds(value.assistantLinkedFolderIds),
    appCard: normalizeProjectCardMetadata(value.appCard, projectType),
    projectInfo: createDefaultWorkflowProjectInfo(),
    requiresLogin: false,
    capabilities: createLocalProjectCapabilities(origin, projectType),
  };
}

/** Takes over what a project's `package.json` and sources tell. */
export function withPackageMetadata(
  project: LocalProjectSummary,
  metadata: ProjectPackageMetadata,
): LocalProjectSummary {
  const { origin } = project;
  // The order matters: metadata replaces the fields of the project, and the last two lines replace
  // both. A mark of false still wins over metadata that says true, since `??` passes over null and
  // undefined only. Capabilities are worked out again because the metadata may bring another
  // project type.
  return {
    ...project,
    ...metadata,
    requiresLogin: findBuiltinProjectMarks(project)?.requiresLogin ?? metadata.requiresLogin,
    capabilities: createLocalProjectCapabilities(origin, metadata.projectType),
  };
}

/** Built-in projects can be run and copied only, and boards are never run. */
export function createLocalProjectCapabilities(
  origin: LocalProjectOrigin,
  projectType: WorkflowProjectType = "workflow",
): LocalProjectCapabilities {
  const isOwn = origin === "user";
  // `run` follows from the type alone and the origin has no say in it, whereas the four rights
  // below it follow from the origin alone.
  return {
    run: getWorkflowProjectTypeDefinition(projectType).hasExecutor,
    editSource: isOwn,
    updateInfo: isOwn,
    publish: isOwn,
    remove: isOwn,
    copy: true,
  };
}

/**
 * Relies on the capabilities in the record passed in and works nothing out again, so they must fit
 * its present origin and type.
 */
export function assertLocalProjectCapability(
  project: LocalProjectSummary,
  capability: keyof LocalProjectCapabilities,
): void {
  if (project.capabilities[capability]) return;
  throw new Error(
    `Built-in project "${project.name}" does not allow ${capability}. ` +
      "Copy it to a user project before modifying it.",
  );
}

/** Of projects and of folders alike: usable ids, each once, sorted. */
export function normalizeAssistantLinkedProjectIds(value: unknown): string[] {
  // Unusable entries are dropped singly and the rest is kept: ["b", "a", "b", 1, "a b"] ends as
  // ["a", "b"].
  const ids = Array.isArray(value) ? value.filter(isWorkflowId) : [];
  // Doubles also arise when an id is rewritten to one that is already linked. Sorting keeps a mere
  // difference in order from counting as a change of the file.
  return [...new Set(ids)].sort((a, b) => a.localeCompare(b));
}

/** The latest change first, then by name. */
export function compareLocalProjectsByUpdatedAt(
  a: { updatedAt: string; name: string },
  b: { updatedAt: string; name: string },
): number {
  // Compared as text, which matches the order in time as long as both are ISO dates of the same
  // form and zone. An empty date comes last.
  if (a.updatedAt !== b.updatedAt) return a.updatedAt > b.updatedAt ? -1 : 1;
  return a.name.localeCompare(b.name);
}

function isWorkflowId(value: unknown): value is string {
  // The type is checked first because `test` turns its argument into a string, so null would be
  // matched as "null".
  return typeof value === "string" && WORKFLOW_ID_PATTERN.test(value);
}
