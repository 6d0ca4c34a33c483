/** Brings a project from the server onto this machine, with those whose data it reads. */
import { readOrvantaI18nDescriptor, translateOrvantaError } from "@orvanta/shared/i18n";
import type {
  LocalProjectFilesResult,
  ProjectGroupMaterializationResult,
  ServerProjectMode,
} from "../../../host/local-projects/types.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { replaceLocalProject } from "../../model/projects/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ProjectGroupDownload,
} from "../../server/index.ts";
import { noteDataOwner, useDesktopStore } from "../record/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { beginServerWait } from "../record/server-wait.ts";
import { createRefusal, createSuccess, showFailure } from "./answers.ts";
import { selectWorkflow } from "./opening.ts";

/**
 * The directory and display names must not be blank, or checkRequest refuses; they are trimmed
 * before they reach the host.
 */
export interface ProjectLocalization {
  projectId: string;
  /** "download" stays the server's project, "copy" becomes one of the user's own. */
  mode: ServerProjectMode;
  targetDirectoryName: string;
  displayName: string;
  parentDir?: string;
}

export interface LocalizedProject extends Pick<
  ProjectGroupDownload,
  "rootVersion" | "copyAllowed" | "skippedDependencies"
> {
  root: LocalProjectFilesResult;
  /** Whether every project that belongs to it is on this machine now. */
  complete: boolean;
  /**
   * Empty when the root was written by itself.
   */
  projects: ProjectGroupMaterializationResult["projects"];
}

/**
 * Checks the request, downloads the plan, writes it to disk, updates the lists, and then opens the
 * root. An incomplete result still counts as a success: it is listed and shown as output, but not
 * opened.
 */
export async function localizeServerProject(
  request: ProjectLocalization,
): Promise<ApiResponse<LocalizedProject>> {
  const { projectId, mode } = request;
  // Noted before the download starts; noted afterwards, it could not tell that the account has
  // changed in the meantime.
  const isSameOwner = noteDataOwner();
  const signal = beginServerWait();
  const key = `server:${projectId}`;
  const action = mode === "download" ? "download-server" : "copy-server";
  // Assigned anew when the stage changes, so that the finally below ends the action that was begun
  // last.
  let end = beginProjectAction({ key, action, stage: "downloading" });
  try {
    const refusal = checkRequest(request);
    if (refusal) return showFailure(refusal);
    const platform = window.orvantaDesktop.desktopPlatform ?? undefined;
    const plan = await apiClient.getProjectGroupDownload(projectId, "latest", platform, { signal });
    // The change of account has ended this already.
    if (!isSameOwner()) return createRefusal(499, "accountSwitchedDownloadCancelled");
    // An answer that succeeds but carries no data is handled as a failure, since everything below
    // needs the plan.
    if (!isApiSuccess(plan) || !plan.data) return showFailure(plan);
    const { copyAllowed, skippedDependencies, rootVersion } = plan.data;
    // Refused before anything is written. The skipped dependencies go along in the refusal, so
    // that whoever shows it can name them.
    if (mode === "copy" && !copyAllowed) {
      return showFailure({
        ...createRefusal(409, "projectGroupCopySourceAccessRequired"),
        data: { skippedDependencies },
      });
    }
    end = beginProjectAction({ key, action, stage: "writing" });
    const written = await writeProjects(request, plan.data);
    const { root, complete, missingDependencySourceIds, projects } = written;
    // Keeps what is still lacking after the write. A dependency with delivery "included" and
    // source id "a" drops out when the host reports no missing ids, and stays when it reports "a".
    // One with any other delivery stays in either case.
    const missing = skippedDependencies.filter(
      ({ dependency: { delivery, sourceId } }) =>
        delivery !== "included" || missingDependencySourceIds.includes(sourceId),
    );
    const localized: LocalizedProject = {
      root,
      rootVersion,
      complete,
      copyAllowed,
      skippedDependencies: missing,
      projects,
    };
    // The root and then the others are folded into the known projects within a single update, so
    // lists and output change together.
    useDesktopStore.setState((state) => ({
      ...createProjectListsPatch(state, {
        localProjects: [root, ...projects.map(({ result }) => result)].reduce(
          (known, { project }) => replaceLocalProject(known, project),
          state.localProjects,
        ),
      }),
      output: { type: "project-group-download", result: { ...localized } },
    }));
    // Ended before the project opens, because selectWorkflow may first have to deal with unsaved
    // changes. The finally calls it again, so it has to bear a second call.
    end();
    // The answer is not looked at: if the user stays with what is open, the download has succeeded
    // all the same.
    if (complete) await selectWorkflow(root.project.id, "local");
    return createSuccess(localized);
  } catch (error) {
    // What is shown gets the raw message with the descriptor, if the error has one; the caller
    // gets the translated text.
    const orvantaI18n = readOrvantaI18nDescriptor(error);
    const failure = { errCode: -1, data: orvantaI18n && { orvantaI18n } };
    showFailure({ ...failure, errMessage: (error as Error).message });
    return { ...failure, errMessage: translateOrvantaError(error) } as ApiResponse<never>;
  } finally {
    end();
  }
}

/**
 * Answers undefined when nothing stands in the way. The first check that fails decides which
 * refusal is told: platform, then sign-in, then names.
 */
function checkRequest({
  targetDirectoryName,
  displayName,
}: ProjectLocalization): ApiResponse | undefined {
  if (!window.orvantaDesktop.desktopPlatform) {
    return createRefusal(-1, "desktopPlatformDownloadUnsupported");
  }
  if (!isAuthenticatedConnection(useDesktopStore.getState().connection)) {
    return createRefusal(-1, "loginToServerFirst");
  }
  if (!targetDirectoryName.trim() || !displayName.trim()) {
    return createRefusal(-1, "fillDirectoryAndDisplayName");
  }
  return undefined;
}

async function writeProjects(
  { projectId, mode, targetDirectoryName, displayName, parentDir }: ProjectLocalization,
  { projects, rootVersion, dependencies }: ProjectGroupDownload,
): Promise<ProjectGroupMaterializationResult> {
  const { connection, serverWorkflows } = useDesktopStore.getState();
  const place = {
    mode,
    serverUrl: connection.serverUrl.trim(),
    targetDirectoryName: targetDirectoryName.trim(),
    displayName: displayName.trim(),
    preferredParentDir: parentDir?.trim(),
  };
  const rootProject = projects.find(({ role }) => role === "root");
  // The type is known only from the server list. A project that isn't listed there goes to the
  // group call below, as a board does.
  const listed = serverWorkflows.find(({ id }) => id === projectId);
  // Only a board comes with others.
  if (rootProject && listed && listed.projectType !== "kanban") {
    const { files } = rootProject;
    // Only a download may take up what is already here; a copy is written anew each time. When an
    // earlier download can be read, the fetched files and the requested names and directory go
    // unused.
    const root =
      (mode === "download" ? await readDownloadedProject(projectId) : undefined) ??
      (await window.orvantaDesktop.materializeServerProject({
        ...place,
        sourceProjectId: projectId,
        files,
      }));
    return { root, complete: true, missingDependencySourceIds: [], projects: [] };
  }
  return window.orvantaDesktop.materializeServerProjectGroup({
    ...place,
    rootProjectId: projectId,
    rootVersion,
    projects,
    dependencies,
  });
}

/** The project as an earlier download has left it, unless its folder is gone: then it comes anew. */
async function readDownloadedProject(
  projectId: string,
): Promise<LocalProjectFilesResult | undefined> {
  const { localProjects } = useDesktopStore.getState();
  // Matched by packageId, as the id asked for is the server's, while the read below takes the
  // local id.
  const local = localProjects.find(({ packageId }) => packageId === projectId);
  // No match and a failed read both give undefined, which lets writeProjects go on to write the
  // fetched files.
  return local && window.orvantaDesktop.readLocalProjectFiles(local.id).catch(() => undefined);
}
