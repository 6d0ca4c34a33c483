/** How a project gets to the server: the command-line tool packs and sends what lies in its folder. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isRecord } from "@orvanta/shared/json";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { isWorkflowMissingResponse } from "../../model/projects/index.ts";
import {
  createExecutionTargetCliArgs,
  createPublishI18nText,
  type PreparationStage,
} from "../../model/publishing/index.ts";
import { isApiSuccess, type ApiResponse } from "../../server/index.ts";
import { runOrvantaCli, savePackageFileAgain } from "../files/index.ts";
import { createServerSummary, moveProject, requestServerProject } from "../projects/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { noteLocalVersion, updatePublishProgress } from "../versions/index.ts";
import { continueAfter, type Publication } from "./publication.ts";
import { PublishFailure } from "./publish-failure.ts";

/** The server's work on what was sent, as it begins. */
interface UploadedPackage {
  jobId: string;
  stage: PreparationStage;
}

/** A project that the server doesn't know any more gets a new one there. */
export async function uploadProject(publication: Publication): Promise<UploadedPackage> {
  // A function and not a promise, because it may run twice: `runUpload` reads
  // `publication.projectId` at each call, so the second run uses the id set by
  // `createServerProject`.
  const upload = () => continueAfter(publication, runUpload(publication, ["--no-wait"]));
  let answer = await upload();
  // Tried again once only. If the second answer still says that the project is missing, it fails
  // below like any other refusal.
  if (isWorkflowMissingResponse(answer, publication.projectId)) {
    await createServerProject(publication);
    answer = await upload();
  }
  if (!isApiSuccess(answer)) throw new PublishFailure(answer);
  return answer.data as UploadedPackage;
}

/** Sends the board with its projects, and publishes them all. Answers the board's version if it is told. */
export async function deployProjectGroup(publication: Publication): Promise<string | undefined> {
  const { requestId, releaseLog, dependencies, dataGrants } = publication;
  updatePublishProgress({
    requestId,
    progress: 52,
    title: createPublishI18nText("projectGroupDeployingTitle"),
    message: createPublishI18nText("projectGroupDeployingMessage"),
  });
  // Not passed through `continueAfter`: the command publishes as well as sends, so versions it has
  // made are noted below even if the user has stopped meanwhile.
  const answer = await runUpload(
    publication,
    ["--project-group", "--publish-group", ...(releaseLog ? ["--release-log", releaseLog] : [])],
    [
      ...dependencies.flatMap(({ sourceId, path }) => ["--dependency", `${sourceId}=${path}`]),
      ...dataGrants.flatMap(({ sourceId }) => ["--grant-data-access", sourceId]),
    ],
  );
  const { data } = answer;
  // A successful answer isn't enough: unless its data is a record with the status "published", the
  // group counts as failed.
  if (!isApiSuccess(answer) || !isRecord(data) || data.status !== "published") {
    // The general text is used only when the answer brings no message of its own.
    const text = answer.errMessage
      ? undefined
      : createPublishI18nText("projectGroupPublishFailedMessage");
    throw new PublishFailure(answer, text);
  }
  const items = Array.isArray(data.items) ? data.items.filter(isRecord) : [];
  let rootVersion: string | undefined;
  // Items without a string id and version are skipped. With a root at "2.0.0" and a member at
  // "1.3.0", both are noted and "2.0.0" is returned; without a root item the result stays
  // undefined.
  for (const { projectId, role, publishedVersion: version } of items) {
    if (typeof projectId !== "string" || typeof version !== "string") continue;
    noteLocalVersion(projectId, version);
    if (role === "root") rootVersion = version;
  }
  return rootVersion;
}

/**
 * For project "p1" in "/work/p1" the arguments begin `upload p1 --path /work/p1`, followed by the
 * options, the execution targets and the group options. The request id goes along with the call.
 */
function runUpload(
  publication: Publication,
  options: string[],
  groupOptions: string[] = [],
): Promise<ApiResponse> {
  const { requestId, projectId, executionTargets } = publication;
  const { folderPath } = findProject(projectId);
  const targets = createExecutionTargetCliArgs(executionTargets);
  return runOrvantaCli(
    ["upload", projectId, "--path", folderPath, ...options, ...targets, ...groupOptions],
    folderPath,
    { requestId },
  );
}

/**
 * Throws instead of returning nothing, so callers can take fields from the result directly. The
 * list is searched at each call, since the id may have changed since the last.
 */
function findProject(projectId: string): LocalProjectSummary {
  const project = useDesktopStore.getState().localProjects.find(({ id }) => id === projectId);
  if (project) return project;
  const errMessage = translateDesktop("localProjectMissingReimport");
  const text = createPublishI18nText("localProjectMissingReimport");
  throw new PublishFailure({ errCode: 404, errMessage }, text);
}

/** From then on the project goes by the id that the server gives it, here as well. */
async function createServerProject(publication: Publication): Promise<void> {
  const { requestId, projectId } = publication;
  const { name, projectType } = findProject(projectId);
  const created = await continueAfter(
    publication,
    requestServerProject({ workflowId: projectId, name, projectType }),
  );
  if (!isApiSuccess(created) || !created.data) throw new PublishFailure(created);
  const { workflowId, visibility } = created.data;
  const { serverUrl } = useDesktopStore.getState().connection;
  // Must come before the rebinding, as it still addresses the project by its old id.
  await savePackageFileAgain(projectId);
  // From here until the new id is stored in `publication` there is no `continueAfter`: once the
  // host has rebound the folder, the page has to follow.
  const project = await window.orvantaDesktop.rebindLocalProjectId(
    projectId,
    workflowId,
    serverUrl,
  );
  // Changes the shared object on purpose: the repeated upload and the later steps of
  // `publishProject` take the id from it.
  publication.projectId = project.id;
  updatePublishProgress({ requestId, workflowId: project.id, workflowName: project.name });
  // The move is begun before `continueAfter` is called, so the lists are set to follow the new id
  // even if the publication has ended.
  const moved = moveProject(projectId, project, createServerSummary(project, visibility));
  await continueAfter(publication, moved);
}
