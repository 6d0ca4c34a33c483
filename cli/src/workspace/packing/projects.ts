/** Which files of a project, and of the projects beside it, go into its package. */
import { existsSync } from "node:fs";
import path from "node:path";
import { i18n } from "@orvanta/shared/i18n";
import { isProjectGroupHostDataPath } from "@orvanta/shared/project-dependency-locks";
import { isEnvironmentPath } from "@orvanta/shared/project-files";
import { isPathBelowFolder, normalizeSlash } from "@orvanta/shared/project-paths";
import { createWorkflowUploadPlan, type WorkflowUploadPlan } from "@orvanta/shared/project-upload";
import { createCliError } from "../../cli-error.ts";
import type { ArchiveFile } from "./archive.ts";
import { findImportedProjects, findLocalWorkflowDependencies } from "./local-dependencies.ts";

/** Where projects lie in a package, as they do in a repository. */
const PROJECTS_FOLDER = "workspace/workflow";

export interface PackingOptions {
  /** Keeps out what the desktop stores on this machine: a project group travels to others. */
  projectGroupSafe?: boolean;
}

interface PackedProject {
  workflowName: string;
  workflowDir: string;
  /** The folder in which the projects beside it are looked up. */
  siblingsDir: string;
}

/** The project comes first, then what its sources name, and what those name in turn. */
export async function listPackageFiles(
  { workflowName, workflowDir, siblingsDir }: PackedProject,
  options: PackingOptions,
): Promise<ArchiveFile[]> {
  const files: ArchiveFile[] = [];
  const names = new Set([workflowName]);
  // A set that grows while it is walked is walked to its new end.
  for (const name of names) {
    const folder = name === workflowName ? workflowDir : path.join(siblingsDir, name);
    if (!existsSync(path.join(folder, "package.json"))) {
      const values = { workflow: workflowName, dependency: name, path: folder };
      throw createCliError("localDependencyMissingPackage", values);
    }
    const plan = await planUpload(folder, options);
    if (name === workflowName) warnWithoutIgnoreRules(plan);
    for (const { path: filePath, absolutePath } of plan.files) {
      // Whoever imports from a neighbour doesn't think of its keys.
      if (name !== workflowName && isEnvironmentPath(filePath)) continue;
      files.push({ name: `${PROJECTS_FOLDER}/${name}/${filePath}`, absolutePath });
    }
    for (const dependency of findLocalWorkflowDependencies(folder)) {
      // Sources that import from "../../x" name no project, but a place outside of the package.
      if (!isPathBelowFolder(normalizeSlash(dependency))) {
        throw createCliError("invalidWorkflowFilePath", { path: `../${dependency}` });
      }
      names.add(dependency);
    }
    for (const project of findImportedProjects(plan, siblingsDir)) names.add(project);
  }
  return files;
}

async function planUpload(
  folder: string,
  { projectGroupSafe = false }: PackingOptions,
): Promise<WorkflowUploadPlan> {
  const plan = await createWorkflowUploadPlan(folder);
  if (!projectGroupSafe) return plan;
  const forbidden = plan.requiredPaths.find(isProjectGroupHostDataPath);
  if (forbidden !== undefined) {
    const path = JSON.stringify(forbidden);
    throw createCliError("projectGroupRequiredPathForbidden", { path });
  }
  const files = plan.files.filter((file) => !isProjectGroupHostDataPath(file.path));
  return { ...plan, files, totalBytes: files.reduce((total, { size }) => total + size, 0) };
}

function warnWithoutIgnoreRules(plan: WorkflowUploadPlan): void {
  if (plan.workflowIgnoreConfigured) return;
  const values = { files: plan.files.length, bytes: plan.totalBytes };
  process.stderr.write(`${i18n.t("workflowIgnoreWarning", { ns: "cli", ...values })}\n`);
}
