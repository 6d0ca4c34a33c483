/** Reads a project's `package.json`. The checks run in a fixed order, and the first that fails is the one told. */
import { isRecord, readTrimmedString, tryParseJson } from "@orvanta/shared/json";
import { readPackageProjectType } from "@orvanta/shared/kanban-project";
import {
  readBestEffortProjectCardMetadata,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { readWorkflowProjectInfo, type WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import {
  createInvalidWorkflowUuidMessage,
  isWorkflowUuid,
  WORKFLOW_ID_PATTERN,
} from "@orvanta/shared/workflow-ids";
import { chooseExecutorProjectType, type RuntimeSourceFacts } from "./runtime-sources.ts";

export interface ProjectPackageMetadata {
  /** Absent (null) while the project is bound to no id. */
  packageId: string | null;
  name: string;
  projectType: WorkflowProjectType;
  version: string;
  appCard: ProjectCardMetadata;
  projectInfo: WorkflowProjectInfo;
  /** Whether the project's sources ask for model credentials of the server. */
  requiresLogin: boolean;
}

export interface PackageJsonOptions {
  /** What the project's sources tell; a board has none. */
  sourceFacts?: RuntimeSourceFacts;
  /** Holds whatever the project itself declares. */
  trustedProjectType?: WorkflowProjectType;
  /** Holds where the sources declare nothing. */
  fallbackProjectType?: WorkflowProjectType;
  /** Holds where the package has no id, or has lost it. */
  fallbackPackageId?: string | null;
}

/** The id that a package must have: null demands that it has none, and an absent one admits any. */
export type ExpectedPackageId = string | null | undefined;

export function parsePackageJson(content: string): unknown {
  const value = tryParseJson(content);
  if (value === undefined) throw new Error("Workflow package.json is invalid JSON.");
  return value;
}

export function assertPackageJsonRecord(value: unknown): asserts value is Record<string, unknown> {
  if (!isRecord(value)) throw new Error("Workflow package.json root must be an object.");
}

export function validatePackageJson(
  packageJson: unknown,
  expectedPackageId: ExpectedPackageId,
  options: PackageJsonOptions = {},
): ProjectPackageMetadata {
  assertPackageJsonRecord(packageJson);
  const { id = "" } = packageJson; // `npm init` writes none.
  if (typeof id !== "string") throw new Error('Workflow package field "id" must be a string.');
  const packageId = readTrimmedString(id) ?? options.fallbackPackageId ?? null;
  const name = readText(packageJson, "name");
  const version = readText(packageJson, "version");
  assertPackageId(packageId, expectedPackageId);
  if (!/^\d+\.\d+\.\d+$/.test(version)) {
    throw new Error(`Workflow package version "${version}" must use x.y.z format.`);
  }
  const projectType = readProjectType(packageJson, options);
  return {
    packageId,
    name,
    projectType,
    version,
    appCard: readBestEffortProjectCardMetadata(packageJson, projectType),
    projectInfo: readWorkflowProjectInfo(packageJson),
    requiresLogin: options.sourceFacts?.requiresLogin ?? false,
  };
}

function readText(packageJson: Record<string, unknown>, field: "name" | "version"): string {
  const text = readTrimmedString(packageJson[field]);
  if (text === undefined) throw new Error(`Workflow package.json must include string "${field}".`);
  return text;
}

function assertPackageId(packageId: string | null, expected: ExpectedPackageId): void {
  if (packageId === null && typeof expected === "string") {
    throw new Error("Workflow package id must not be empty.");
  }
  if (packageId !== null && !isWorkflowUuid(packageId) && !WORKFLOW_ID_PATTERN.test(packageId)) {
    throw new Error(createInvalidWorkflowUuidMessage(packageId, "workflow package id"));
  }
  if (expected !== undefined && packageId !== expected) {
    throw new Error(
      `Workflow package id "${packageId ?? ""}" does not match imported id "${expected ?? ""}".`,
    );
  }
}

function readProjectType(
  packageJson: Record<string, unknown>,
  { sourceFacts, trustedProjectType, fallbackProjectType }: PackageJsonOptions,
): WorkflowProjectType {
  return (
    trustedProjectType ??
    readPackageProjectType(packageJson) ??
    chooseExecutorProjectType(sourceFacts, fallbackProjectType)
  );
}
