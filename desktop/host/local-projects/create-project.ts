/** Makes a new project in a new directory, from given files or from another project. */
import { randomUUID } from "node:crypto";
import { access, constants, lstat, mkdir, realpath } from "node:fs/promises";
import path from "node:path";
import { OrvantaLocalizedError, type MessageKey, type MessageValues } from "@orvanta/shared/i18n";
import {
  isWindowsDeviceName,
  updatePackageJson,
  writeWorkflowFilesToFolder,
} from "@orvanta/shared/project-files";
import { readPackageMetadataFromFiles } from "@orvanta/shared/project-package";
import {
  isInsideFolder,
  linkOwnPackages,
  lstatIfPresent,
} from "@orvanta/shared/project-package/folder";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { getDefaultProjectParent } from "./state.ts";
import { copyProjectFiles } from "./files/copy.ts";
import {
  forgetOtherNames,
  readDisplayName,
  updateFilesPackageMetadata,
} from "./files/package-json.ts";
import { assertFolderHolds } from "./identify-folder.ts";
import { addNewProjects } from "./new-projects.ts";
import { readLocalProjectFiles } from "./read-project.ts";
import {
  assertLocalProjectCapability,
  readRegistry,
  resolveLocalProject,
} from "./registry/index.ts";
import { inspectSources } from "./source-facts.ts";
import { inTurn } from "./turns.ts";
import type { LocalProjectFilesResult } from "./types.ts";

export interface NewLocalProject {
  /** The project's name, and that of its directory. */
  displayName: string;
  /** Empty for the usual place in the user's documents. */
  parentDirectoryPath?: string;
}

export interface NewLocalProjectFromFiles extends NewLocalProject {
  files: readonly { path: string; content: string }[];
}

export async function createLocalProjectFromFiles(
  input: NewLocalProjectFromFiles,
): Promise<LocalProjectFilesResult> {
  const name = readDisplayName(input.displayName);
  const folder = await chooseProjectFolder(name, input.parentDirectoryPath);
  const normalized = input.files.map(({ path, content }) => ({
    path: normalizeWorkflowFilePath(path),
    content,
  }));
  const projectFiles = updateFilesPackageMetadata(normalized, null, name);
  await readPackageMetadataFromFiles(projectFiles, null, inspectSources);

  return addProject(folder, (staged) => writeWorkflowFilesToFolder(staged, projectFiles));
}

export async function cloneLocalProject(
  sourceProjectId: string,
  input: NewLocalProject,
): Promise<LocalProjectFilesResult> {
  const name = readDisplayName(input.displayName);
  const source = resolveLocalProject(sourceProjectId, await readRegistry());
  assertLocalProjectCapability(source, "copy");
  await assertFolderHolds(source, { mayBeCopy: true });
  const folder = await chooseProjectFolder(name, input.parentDirectoryPath);
  await assertOutside(source.folderPath, folder);

  return addProject(folder, async (staged) => {
    await inTurn(source.folderPath, () => copyProjectFiles(source.folderPath, staged));
    await updatePackageJson(staged, (packageJson) => ({
      ...forgetOtherNames(packageJson, name),
      id: "",
      name,
    }));
  });
}

/** An existing directory that the user chose, or the usual one, which is made when it is missing. */
export async function resolveLocalProjectCreationParent(directory = ""): Promise<string> {
  const chosen = directory.trim();
  const parent = chosen === "" ? getDefaultProjectParent() : path.resolve(chosen);
  // What stands in its way shows in the next lines.
  if (chosen === "") await mkdir(parent, { recursive: true }).catch(() => undefined);

  const reading = Promise.all([lstat(parent), access(parent, constants.W_OK)]);
  const [status] = await reading.catch(() => []);
  if (!status) throw refuse("projectLocationMissing", "所选项目存放路径不存在或无法访问。");
  if (!status.isDirectory())
    throw refuse("projectLocationNoFolder", "项目存放路径必须是实际存在的真实文件夹。");
  return parent;
}

/** Refuses on every system what one of them can't use as the name of a directory. */
export function normalizeLocalProjectDirectoryName(displayName: string): string {
  const name = displayName.trim();
  if (Buffer.byteLength(name) > 255) {
    throw refuse("projectNameTooLong", "项目名称过长，请使用更短的名称。");
  }
  // Also "." and "..".
  if (name.endsWith(".")) throw refuse("projectNameEndsWithDot", "项目名称不能以句点结尾。");
  if (isWindowsDeviceName(name)) {
    const message = `“${name}”是系统保留名称，请使用其它名称。`;
    throw refuse("projectNameReserved", message, { name });
  }
  const isUnusable =
    name === "" || /[<>:"/\\|?*]/.test(name) || [...name].some((character) => character < " ");
  if (isUnusable) {
    throw refuse(
      "projectNameUnusable",
      "项目名称必须是安全的单层目录名，不能包含路径分隔符或系统保留字符。",
    );
  }
  return name;
}

async function chooseProjectFolder(name: string, parentDirectoryPath?: string): Promise<string> {
  const parent = await resolveLocalProjectCreationParent(parentDirectoryPath);
  return path.join(parent, normalizeLocalProjectDirectoryName(name));
}

/** Registers a directory that does not exist yet, with the files that `write` puts into it. */
async function addProject(
  folder: string,
  write: (folder: string) => Promise<void>,
): Promise<LocalProjectFilesResult> {
  const name = path.basename(folder);
  if (await lstatIfPresent(folder)) {
    const message = `项目目录“${name}”已存在，请修改项目名称或选择其它存放路径。`;
    throw refuse("projectFolderExists", message, { name });
  }
  const id = randomUUID();
  const parent = await realpath(path.dirname(folder));
  const place = path.join(parent, name);
  await addNewProjects(parent, [{ id, packageId: null, folder: place, write }]);
  // Most boards install nothing, and have none.
  if (await lstatIfPresent(path.join(place, ".gitignore"))) linkOwnPackages(place);
  return readLocalProjectFiles(id);
}

/** A copy inside of what is copied would never end. */
async function assertOutside(sourceFolder: string, folder: string): Promise<void> {
  const parent = await realpath(path.dirname(folder));
  const target = path.join(parent, path.basename(folder));
  if (isInsideFolder(await realpath(sourceFolder), target)) {
    throw refuse(
      "projectLocationInsideSource",
      "项目存放路径不能位于来源项目目录内，请选择其它位置。",
    );
  }
}

/** The message is for whoever reads it as it is; the page says the same in its own language. */
function refuse(key: MessageKey<"desktop">, message: string, values?: MessageValues): Error {
  return new OrvantaLocalizedError(message, {
    namespace: "desktop",
    key,
    ...(values && { values }),
  });
}
