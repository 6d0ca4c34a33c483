/** Where projects and their archives lie when the command line does not say it. */
import { existsSync, statSync } from "node:fs";
import path from "node:path";
import { resolveOrvantaCliAuthDir } from "@orvanta/shared/auth-config";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";

const CLI_MODULE_DIR = import.meta.dirname;

function findRepoRoot(): string | undefined {
  const namedRoot = process.env["WORKFLOW_REPO_ROOT"];
  if (namedRoot !== undefined) return path.resolve(namedRoot);
  return findWorkspaceRepositoryRoot(process.cwd()) ?? findWorkspaceRepositoryRoot(CLI_MODULE_DIR);
}

/** The nearest folder, from the given one upwards, that is laid out as a repository of projects. */
export function findWorkspaceRepositoryRoot(startDir: string): string | undefined {
  let directory = path.resolve(startDir);
  while (!isRepositoryRoot(directory)) {
    const parent = path.dirname(directory);
    if (parent === directory) return undefined;
    directory = parent;
  }
  return directory;
}

function isRepositoryRoot(directory: string): boolean {
  const files = ["pnpm-workspace.yaml", "package.json", "workspace/package.json"];
  return (
    files.every((file) => isFile(path.join(directory, file))) &&
    existsSync(path.join(directory, "workspace", "workflow"))
  );
}

function isFile(file: string): boolean {
  return statSync(file, { throwIfNoEntry: false })?.isFile() ?? false;
}

/** Stands for the project in the working folder, whatever it is called. */
export const PROJECT_HERE = ".";

/** The folder of a project: the one that was given, else the one of that name in the repository. */
export function resolveProjectFolder(projectName: string, sourcePath?: string): string {
  if (sourcePath) return path.resolve(sourcePath);
  if (projectName === PROJECT_HERE) return process.cwd();
  return path.join(resolveWorkflowsFolder(), normalizeWorkflowFilePath(projectName));
}

/** Holds the projects of the repository, each in a folder named after it. */
export function resolveWorkflowsFolder(): string {
  return path.join(findRepoRoot() ?? process.cwd(), "workspace", "workflow");
}

/** Where archives are written. */
export function resolvePacksFolder(): string {
  const packsFolder = process.env["WORKFLOW_WORKSPACE_PACKS_DIR"];
  if (packsFolder) return path.resolve(packsFolder);
  const repoRoot = findRepoRoot();
  if (repoRoot) return path.join(repoRoot, "workspace", ".packs");
  // The working folder may be the project itself, whose next archive would hold all that came before.
  return path.join(resolveOrvantaCliAuthDir(), "workflow-packs");
}
