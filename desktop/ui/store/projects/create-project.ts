/*
 * Makes local projects, either from given source files or as a clone of one on this machine. Both
 * ways begin a server wait, switch to the local workspace, let the host make the project, and hand
 * its result and the wait's signal to one shared ending, which puts the project into the lists and
 * adds its server side. What fails once the host is asked comes back as an ApiResponse instead of
 * a throw.
 */
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { LocalProjectFilesResult } from "../../../host/local-projects/types.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import type { ApiResponse } from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { createLocalProjectPatch } from "../record/list-patches.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { beginServerWait } from "../record/server-wait.ts";
import { createRefusal, createSuccess, showCaughtError, showFailure } from "./answers.ts";
import { refreshReplacedProjects } from "./project-lists.ts";
import { addServerSide, type NewProjectOutcome } from "./server-application.ts";
import { selectWorkspace } from "./workspaces.ts";

/** Makes a project of the given files. It is not opened. */
export async function createWorkflow(
  workflowName: string,
  files: WorkflowSourceFile[],
  options: { displayName?: string; parentDirectoryPath?: string } = {},
): Promise<ApiResponse<NewProjectOutcome>> {
  const signal = beginServerWait();
  if (!(await selectWorkspace("local"))) return createRefusal(-1, "cannotConnectLocalWorkspace");
  // Set only once the workspace is there, so the early return above leaves nothing to reset.
  useDesktopStore.setState({ loading: true });
  try {
    // A display name of blanks trims to an empty string, for which the workflow name steps in; a
    // blank parent directory becomes undefined.
    const created = await window.orvantaDesktop.createLocalProjectFromFiles({
      displayName: options.displayName?.trim() || workflowName,
      parentDirectoryPath: options.parentDirectoryPath?.trim() || undefined,
      files,
    });
    // The await keeps a rejection of the ending inside this try. A bare return would skip the
    // catch and clear the loading state too early.
    return await finishNewProject(created, signal);
  } catch (error) {
    return showCaughtError(error);
  } finally {
    useDesktopStore.setState({ loading: false });
  }
}

export interface ProjectCloneRequest {
  sourceKind: ProjectSource;
  sourceProjectId: string;
  displayName: string;
  target: { kind: string; parentDirectoryPath?: string };
}

export async function cloneProject({
  sourceKind,
  sourceProjectId,
  displayName,
  target,
}: ProjectCloneRequest): Promise<ApiResponse<NewProjectOutcome>> {
  const signal = beginServerWait();
  // From here on, refusals and errors alike leave through the finally below, which ends the
  // action.
  const end = beginProjectAction({ key: `${sourceKind}:${sourceProjectId}`, action: "clone" });
  try {
    const name = displayName.trim();
    if (!name) return showFailure(createRefusal(400, "enterProjectName"));
    if (target.kind !== "local") {
      return showFailure(createRefusal(400, "desktopNoLongerClonesToServer"));
    }
    if (sourceKind !== "local") return showFailure(createRefusal(400, "desktopOnlyClonesLocal"));
    if (!(await selectWorkspace("local"))) return createRefusal(-1, "cannotConnectLocalWorkspace");
    const clone = await window.orvantaDesktop.cloneLocalProject(sourceProjectId, {
      displayName: name,
      parentDirectoryPath: target.parentDirectoryPath?.trim() || undefined,
    });
    return await finishNewProject(clone, signal);
  } catch (error) {
    return showCaughtError(error);
  } finally {
    end();
  }
}

async function finishNewProject(
  result: LocalProjectFilesResult,
  signal: AbortSignal,
): Promise<ApiResponse<NewProjectOutcome>> {
  // If a later step rejects, the caller's catch answers with a failure, but nothing here takes the
  // project out of the lists again.
  useDesktopStore.setState((state) => ({
    ...createLocalProjectPatch(state, result.project),
    output: { type: "local-save", result },
  }));
  await refreshReplacedProjects(result.project);
  return createSuccess(await addServerSide(result.project, signal));
}
