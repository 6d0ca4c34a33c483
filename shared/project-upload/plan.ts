import { lstatSync } from "node:fs";
import { lstat, readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { isUtf16 } from "@orvanta/shared/env-file";
import {
  createKanbanArtifactEntryPath,
  KANBAN_MANIFEST_FILE,
  readKanbanArtifactConfig,
  readPackageProjectType,
} from "@orvanta/shared/kanban-project";
import { parsePackageJson } from "@orvanta/shared/project-package";
import {
  createWorkflowUploadMatcher,
  createWorkflowUploadPortablePathKey,
  hasWorkflowIgnoreRules,
  normalizeWorkflowUploadPath,
  WORKFLOW_IGNORE_FILE,
  type WorkflowUploadMatcher,
} from "./rules.ts";

interface WorkflowUploadFile {
  /** Relative to the project, with "/" between the segments. */
  path: string;
  absolutePath: string;
  size: number;
}

/** Which files of a project folder leave the machine. */
export interface WorkflowUploadPlan {
  workflowIgnorePresent: boolean;
  /** Whether the ignore file holds a rule at all. */
  workflowIgnoreConfigured: boolean;
  files: WorkflowUploadFile[];
  /** Directories end in "/" and stand for all that they hold. */
  ignoredPaths: string[];
  totalBytes: number;
  requiredPaths: string[];
}

/** Everything in the folder but installed packages is uploaded, unless the project's own rules keep it out. */
export async function createWorkflowUploadPlan(rootDir: string): Promise<WorkflowUploadPlan> {
  const root = path.resolve(rootDir);
  const rules = await readWorkflowIgnoreFile(root);
  const matcher = createWorkflowUploadMatcher(rules);
  const { files, ignoredPaths, regularPaths } = await listFolder(root, matcher);

  if (!regularPaths.has("package.json")) {
    throw new Error("Workflow package must contain package.json.");
  }
  const packageText = await readWorkflowUploadUtf8File(
    path.join(root, "package.json"),
    "package.json",
  );
  const requiredPaths = resolveWorkflowUploadRequiredPaths(
    parsePackageJson(packageText),
    regularPaths,
  );
  matcher.assertRequiredPaths(requiredPaths);
  const missing = requiredPaths.find((required) => !regularPaths.has(required));
  if (missing !== undefined) {
    throw new Error(
      `Workflow package must contain required upload path ${JSON.stringify(missing)}.`,
    );
  }
  return {
    workflowIgnorePresent: rules !== undefined,
    workflowIgnoreConfigured: hasWorkflowIgnoreRules(rules),
    files: files.sort((a, b) => a.path.localeCompare(b.path)),
    ignoredPaths: ignoredPaths.sort((a, b) => a.localeCompare(b)),
    totalBytes: files.reduce((total, file) => total + file.size, 0),
    requiredPaths,
  };
}

/**
 * The text of a project's own rules, or nothing where there is none. The server reads them as UTF-8 alone, but what
 * `echo` writes in PowerShell says as well what is to stay on this machine.
 */
export async function readWorkflowIgnoreFile(
  root: string,
  { mayBeUtf16 = false } = {},
): Promise<string | undefined> {
  const file = path.join(root, WORKFLOW_IGNORE_FILE);
  const status = await lstat(file).catch(() => undefined);
  if (!status) return undefined;
  if (!status.isFile()) throw new Error(`${WORKFLOW_IGNORE_FILE} must be a regular file.`);
  if (mayBeUtf16) {
    const bytes = await readFile(file);
    if (isUtf16(bytes)) return new TextDecoder("utf-16le").decode(bytes);
  }
  return readWorkflowUploadUtf8File(file, WORKFLOW_IGNORE_FILE);
}

interface FolderListing {
  files: WorkflowUploadFile[];
  ignoredPaths: string[];
  /** Excluded files too. */
  regularPaths: Set<string>;
}

async function listFolder(root: string, matcher: WorkflowUploadMatcher): Promise<FolderListing> {
  const listing: FolderListing = { files: [], ignoredPaths: [], regularPaths: new Set() };
  const pathsByKey = new Map<string, string>();

  const listDirectory = async (directory: string): Promise<void> => {
    for (const entry of await readdir(directory, { withFileTypes: true })) {
      const absolutePath = path.join(directory, entry.name);
      const uploadPath = normalizeWorkflowUploadPath(path.relative(root, absolutePath));
      assertPortable(uploadPath, pathsByKey);

      // A link may lead to a folder, so the rules that name one hold for it, too.
      if (!entry.isFile() && matcher.ignores(uploadPath, { directory: true })) {
        listing.ignoredPaths.push(`${uploadPath}/`);
        continue;
      }
      if (entry.isDirectory()) {
        await listDirectory(absolutePath);
        continue;
      }
      if (!entry.isFile()) {
        throw new Error(
          `Workflow upload path ${JSON.stringify(uploadPath)} must be a regular file or directory.`,
        );
      }
      listing.regularPaths.add(uploadPath);
      if (matcher.ignores(uploadPath)) {
        listing.ignoredPaths.push(uploadPath);
      } else {
        const { size } = lstatSync(absolutePath); // A tenth of the time of an awaited one.
        listing.files.push({ path: uploadPath, absolutePath, size });
      }
    }
  };
  await listDirectory(root);
  return listing;
}

function assertPortable(uploadPath: string, pathsByKey: Map<string, string>): void {
  const key = createWorkflowUploadPortablePathKey(uploadPath);
  const other = pathsByKey.get(key);
  if (other !== undefined) {
    throw new Error(
      `Workflow upload paths ${JSON.stringify(other)} and ${JSON.stringify(uploadPath)} ` +
        "conflict on a case-insensitive filesystem.",
    );
  }
  pathsByKey.set(key, uploadPath);
}

/** What the server needs of a project. `availablePaths` are the regular files of its folder. */
export function resolveWorkflowUploadRequiredPaths(
  packageJson: unknown,
  availablePaths: ReadonlySet<string>,
): string[] {
  if (readPackageProjectType(packageJson) !== "kanban") return ["package.json", "index.ts"];
  const entryPath = createKanbanArtifactEntryPath(readKanbanArtifactConfig(packageJson));
  const manifest = availablePaths.has(KANBAN_MANIFEST_FILE) ? [KANBAN_MANIFEST_FILE] : [];
  return ["package.json", entryPath, ...manifest];
}

/** Refuses bytes that are no UTF-8, and drops a byte order mark. */
export async function readWorkflowUploadUtf8File(filePath: string, label: string): Promise<string> {
  const bytes = await readFile(filePath);
  try {
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    throw new Error(`Workflow ${label} must be a UTF-8 text file.`);
  }
}
