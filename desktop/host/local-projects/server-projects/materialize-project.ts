/*
 * Brings in one project without a group. The input is normalised and checked before the parent
 * folder is resolved, so bad input stops the call early. A download keeps the server's id and is
 * bound to the server; a copy gets a new id and no binding. The folder is chosen and the project
 * added in one turn, and the result is read back from what was stored.
 */
import { randomUUID } from "node:crypto";
import { writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import { readPackageMetadataFromFiles } from "@orvanta/shared/project-package";
import { normalizeWorkflowFilePaths } from "@orvanta/shared/project-paths";
import { readDisplayName, updateFilesPackageMetadata } from "../files/package-json.ts";
import { addNewProjects, assertProjectIsAbsent } from "../new-projects.ts";
import { readLocalProjectFiles } from "../read-project.ts";
import { normalizeServerBindingUrl, readRegistry } from "../registry/index.ts";
import { inspectSources } from "../source-facts.ts";
import { inTurn } from "../turns.ts";
import type { LocalProjectFilesResult, ServerProject } from "../types.ts";
import { readWorkflowUuid } from "./binding.ts";
import {
  readDirectoryName,
  resolveLocalProjectParentDir,
  resolveUniqueProjectFolder,
} from "./places.ts";

/** Puts the files of a server project into a new folder and registers it. */
export async function materializeServerProject(
  input: ServerProject,
): Promise<LocalProjectFilesResult> {
  const sourceProjectId = readWorkflowUuid(input.sourceProjectId, "server workflow package id");
  const directoryName = readDirectoryName(input.targetDirectoryName);
  const displayName = readDisplayName(input.displayName);
  const serverUrl = normalizeServerBindingUrl(input.serverUrl);
  const isDownload = input.mode === "download";
  // Only a download can collide with a registered project, as a copy gets a new UUID.
  if (isDownload) assertProjectIsAbsent(sourceProjectId, await readRegistry());

  const files = normalizeWorkflowFilePaths(input.files);
  // Called for its failure alone; the metadata is not used. It has to run while the files still
  // carry the server's id, before the next step writes the local one.
  await readPackageMetadataFromFiles(files, sourceProjectId, inspectSources);

  const id = isDownload ? sourceProjectId : randomUUID();
  const localFiles = updateFilesPackageMetadata(files, id, displayName, {
    isCopy: !isDownload,
  });
  const parent = await resolveLocalProjectParentDir(input.preferredParentDir);
  // In turn, because others that arrive may want the same place.
  await inTurn(parent, () =>
    addNewProjects(parent, [
      {
        id,
        packageId: id,
        folder: resolveUniqueProjectFolder(parent, directoryName),
        write: (folder) => writeWorkflowFilesToFolder(folder, localFiles),
        serverBinding: isDownload ? { projectId: sourceProjectId, serverUrl } : undefined,
      },
    ]),
  );
  return readLocalProjectFiles(id);
}
