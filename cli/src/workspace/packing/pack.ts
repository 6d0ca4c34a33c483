import { closeSync, open, openSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import { describeError } from "@orvanta/shared/errors";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { createCliError } from "../../cli-error.ts";
import { removeWhenInterrupted } from "../left-files.ts";
import { readPackageJsonFile, readRequiredPackageString } from "../package-context.ts";
import {
  PROJECT_HERE,
  resolvePacksFolder,
  resolveProjectFolder,
  resolveWorkflowsFolder,
} from "../repository.ts";
import { writeArchive, type ArchiveFile } from "./archive.ts";
import { listPackageFiles, type PackingOptions } from "./projects.ts";

/** Packs a project with those beside it that it imports from. Answers where the archive is. */
export async function packWorkflow(
  workflowName: string,
  outputPath?: string,
  sourcePath?: string,
  options: PackingOptions = {},
): Promise<string> {
  const isHere = workflowName === PROJECT_HERE;
  const workflowDir = resolveProjectFolder(workflowName, sourcePath);
  const siblingsDir = sourcePath || isHere ? path.dirname(workflowDir) : resolveWorkflowsFolder();
  const packageJson = await readPackageJsonFile(path.join(workflowDir, "package.json"));
  const name = normalizeWorkflowFilePath(
    isHere ? readRequiredPackageString(packageJson, "name") : workflowName,
  ).replaceAll("/", "-"); // The package holds each project in one folder, also "@me/app".
  const project = { workflowName: name, workflowDir, siblingsDir };
  const files = await listPackageFiles(project, options);
  return createArchive(files, outputPath, name, "archiveCreateFailed");
}

/** Without a path to write to, the archive gets a name of its own in the folder of archives. */
export async function createArchive(
  files: readonly ArchiveFile[],
  outputPath: string | undefined,
  name: string,
  failureMessage: "archiveCreateFailed" | "projectGroupArchiveCreateFailed",
): Promise<string> {
  const archivePath = outputPath
    ? path.resolve(outputPath)
    : await reserveArchivePath(`${name}-${createTimestamp()}`);
  try {
    await mkdir(path.dirname(archivePath), { recursive: true });
    await writeArchive(archivePath, files);
    return archivePath;
  } catch (error) {
    if (!outputPath) await rm(archivePath, { force: true });
    throw createCliError(failureMessage, { details: describeError(error) });
  }
}

/** Two commands within one second must not write the same archive, so the name is taken at once. */
async function reserveArchivePath(name: string): Promise<string> {
  const basePath = path.join(resolvePacksFolder(), name);
  await mkdir(path.dirname(basePath), { recursive: true });
  for (let count = 1; ; count += 1) {
    const archivePath = `${basePath}${count === 1 ? "" : `-${count}`}.tgz`;
    try {
      closeSync(openSync(archivePath, "wx"));
      removeWhenInterrupted(archivePath);
      return archivePath;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
  }
}

/** For an archive that is only made to be sent: all that the project holds, perhaps keys, would lie there for ever. */
export function removeAfterSending(archivePath: string): AsyncDisposable {
  // Windows kills a command that is stopped, and then deletes what that had open as O_TEMPORARY.
  if (process.platform === "win32") open(archivePath, 0x40, () => {});
  return {
    [Symbol.asyncDispose]: () => rm(archivePath, { recursive: true, force: true, maxRetries: 3 }),
  };
}

/** The time as "20300131-235959", in UTC. */
function createTimestamp(): string {
  const [date, time] = new Date().toISOString().replace(/[-:]/g, "").split(/[T.]/);
  return `${date}-${time}`;
}
