/** A local project as the commands that send it to the server see it. */
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { isRecord, parseJsonFile, readTrimmedString } from "@orvanta/shared/json";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";
import type { WorkflowStructureViolation } from "orvanta/inspection";
import { createCliError } from "../cli-error.ts";
import { resolveProjectFolder } from "./repository.ts";

export type PackageJson = Record<string, unknown>;

export interface WorkflowPackageContext {
  /** The project's name as it was typed. */
  workflowArg: string;
  workflowDir: string;
  /** The id of the server project that this one is bound to. */
  workflowId?: string;
  workflowName: string;
  projectType: WorkflowProjectType;
  packageJson: PackageJson;
}

export async function readWorkflowPackageContext(
  workflowArg: string,
  sourcePath?: string,
): Promise<WorkflowPackageContext> {
  const workflowDir = resolveProjectFolder(workflowArg, sourcePath);
  const packageJson = await readPackageJsonFile(path.join(workflowDir, "package.json"));
  return {
    workflowArg,
    workflowDir,
    workflowId: readWorkflowId(packageJson),
    workflowName: readRequiredPackageString(packageJson, "name"),
    projectType: await inspectProjectType(workflowDir),
    packageJson,
  };
}

export function readWorkflowId({ id }: PackageJson): string | undefined {
  return typeof id === "string" && isWorkflowUuid(id) ? id.trim() : undefined;
}

/** Fails as well for a project whose sources break the rules, and tells which. */
export async function inspectProjectType(workflowDir: string): Promise<WorkflowProjectType> {
  // Loaded late: the library is most of what such a command loads.
  const { inspectLocalWorkflowStructure, WorkflowError } = await import("orvanta");
  try {
    return inspectLocalWorkflowStructure({ workflowDir }).projectType;
  } catch (error) {
    // The message itself has no room for them.
    const violations = error instanceof WorkflowError ? error.metadata?.["violations"] : undefined;
    for (const { message, locations } of (violations ?? []) as WorkflowStructureViolation[]) {
      const places = locations.map(({ file, line, column }) => `${file}:${line}:${column}`);
      process.stderr.write(`${[message, ...places].join("\n  ")}\n`);
    }
    throw error;
  }
}

export async function readPackageJsonFile(packageJsonPath: string): Promise<PackageJson> {
  const packageJson: unknown = parseJsonFile(await readFile(packageJsonPath, "utf8"));
  if (!isRecord(packageJson))
    throw createCliError("packageMustBeObject", { path: packageJsonPath });
  return packageJson;
}

/** The packages that lie in a folder, each in a folder of its own. */
export async function readPackagesIn(
  parentDir: string,
): Promise<{ folder: string; packageJson: PackageJson }[]> {
  const entries = await readdir(parentDir, { withFileTypes: true }).catch(() => []); // It may not exist yet.
  const packages: { folder: string; packageJson: PackageJson }[] = [];
  for (const { name } of entries.filter((entry) => entry.isDirectory())) {
    const folder = path.join(parentDir, name);
    const packageFile = path.join(folder, "package.json");
    // What has no readable package is no project.
    const packageJson = await readPackageJsonFile(packageFile).catch(() => undefined);
    if (packageJson) packages.push({ folder, packageJson });
  }
  return packages;
}

export function readRequiredPackageString(packageJson: PackageJson, key: string): string {
  const text = readTrimmedString(packageJson[key]);
  if (!text) throw createCliError("packageStringRequired", { key });
  return text;
}
