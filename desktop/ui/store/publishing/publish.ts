/*
 * Takes the open project from a saved folder to a published version and keeps `publishProgress` in
 * step. `publish` connects, saves, has the upload confirmed, and then goes one of two ways: a
 * group is published by the upload command itself, while a single project is uploaded, prepared on
 * the server and published by a separate request. The steps share one mutable `Publication`, whose
 * `projectId` can change during the upload. Failures travel as exceptions to the one `catch` in
 * `publish`; success ends in `showPublished`.
 */
import { i18n, translateDesktop } from "@orvanta/shared/i18n";
import {
  createPublishI18nText,
  createPublishProgress,
  formatPreparationStage,
  type PreparationStage,
} from "../../model/publishing/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { connectWorkspaceForAction, refreshServerProjects } from "../projects/index.ts";
import { useDesktopStore } from "../record/index.ts";
import {
  endPublishProgress,
  failPublishProgress,
  isPublishRequestCurrent,
  isUploadReplaced,
  loadVersions,
  noteLocalVersion,
  updatePublishProgress,
  waitForServerPreparation,
} from "../versions/index.ts";
import {
  beginPublication,
  continueAfter,
  isCurrent,
  isProjectGroup,
  type Publication,
  type PublishOptions,
} from "./publication.ts";
import { PublishFailure, showPublishFailure } from "./publish-failure.ts";
import { confirmUploadedFiles, saveForUpload } from "./save-for-upload.ts";
import { deployProjectGroup, uploadProject } from "./upload.ts";

/**
 * Makes a new version of the open project on the server, as its files are now. Answers whether there is one;
 * `publishProgress` tells how far it is and why it has failed.
 */
export async function publish(options: PublishOptions = {}): Promise<boolean> {
  const publication = beginPublication(options);
  if (!publication) return false;
  // These are the values at the start. The upload may give the project another id, so later steps
  // read `publication.projectId` again and don't rely on this `workflowId`.
  const { requestId, projectId: workflowId, projectName: workflowName } = publication;
  const { releaseLog, sourceMode, executionTargets } = publication;
  useDesktopStore.setState({
    publishProgress: createPublishProgress({
      requestId,
      workflowId,
      workflowName,
      releaseLog,
      sourceMode,
      executionTargets,
    }),
  });
  try {
    if (!(await continueAfter(publication, connectWorkspaceForAction("server")))) {
      showServerMissing(publication);
      return false;
    }
    // Set only once the connection stands, which is why the exit above has no action to end, while
    // the later ones call `endPublishAction`.
    useDesktopStore.setState({
      loading: true,
      projectAction: { key: `local:${workflowId}`, action: "publish" },
    });
    updatePublishProgress({
      requestId,
      progress: 18,
      message: createPublishI18nText("publishSavingMessageUploadSync"),
    });
    // Saving comes before the question, so that the count and size shown to the user are those of
    // the saved files.
    await saveForUpload(publication);
    if (!(await confirmUploadedFiles(publication))) {
      showUploadDeclined(publication);
      return false;
    }
    updatePublishProgress({
      requestId,
      phase: "uploading",
      progress: 48,
      title: createPublishI18nText("uploadingProjectPackage"),
      message: createPublishI18nText("uploadingProjectPackageMessage"),
    });
    // Both ways report failure by throwing, so reaching the next line means that a version was
    // made, even if the progress on show belongs to another request by then.
    await (isProjectGroup(publication) ? publishGroup(publication) : publishProject(publication));
    return true;
  } catch (error) {
    // An error that arrives once this publication is no longer current is dropped: showing it, or
    // ending the action, would disturb whatever has taken its place.
    if (!isCurrent(publication)) return false;
    showPublishFailure(publication, error);
    endPublishAction();
    return false;
  }
}

/** The one that is under way; there is none beside it. */
export function endPublishAction(): void {
  // Another action may hold `loading` and `projectAction` by now; clearing them without this check
  // would end its busy state too.
  if (useDesktopStore.getState().projectAction?.action !== "publish") return;
  useDesktopStore.setState({ loading: false, projectAction: null });
}

/** What was wrong with the connection stands in the output already. */
function showServerMissing({ requestId }: Publication): void {
  const message = createPublishI18nText("cannotConnectServerCheckConfig");
  failPublishProgress(requestId, "saving", "publishFailed", message);
}

function showUploadDeclined({ requestId }: Publication): void {
  endPublishProgress({
    requestId,
    phase: "cancelled",
    resultPhase: "saving",
    title: createPublishI18nText("publishCancelledTitle"),
    message: createPublishI18nText("publishCancelledWorkflowignoreMessage"),
  });
  endPublishAction();
}

async function publishGroup(publication: Publication): Promise<void> {
  const rootVersion = await deployProjectGroup(publication);
  // The reload starts in either case but is waited for only when the root's version is unknown,
  // because `latestVersion` is then read from the store. With a root version of "1.4.0", success
  // is shown at once.
  const reloaded = reloadVersions(publication.projectId);
  if (!rootVersion) await reloaded;
  const version =
    rootVersion ??
    useDesktopStore.getState().latestVersion ??
    translateDesktop("projectGroupPublishedFallback");
  showPublished(publication, version, "projectGroupPublishCompleteMessage");
}

async function publishProject(publication: Publication): Promise<void> {
  const { requestId, releaseLog, sourceMode, executionTargets, signal } = publication;
  const { jobId, stage: firstStage } = await uploadProject(publication);
  // Read after the upload and not with the other fields: `uploadProject` may have bound the
  // project to a new id, and the requests below must use that one.
  const { projectId } = publication;
  // The bar goes from 64, when the upload is answered, to 68 with each report of the waiting job,
  // and to 82 when publishing begins. Repeated reports change the stage text, not the number.
  const showStage = (progress: number, stage: PreparationStage) =>
    updatePublishProgress({
      requestId,
      phase: "preparing",
      progress,
      title: createPublishI18nText("serverPreparingProject"),
      message: formatPreparationStage(stage),
      jobId,
      preparationStage: stage,
    });
  showStage(64, firstStage);
  const prepared = await continueAfter(
    publication,
    waitForServerPreparation({
      workflowId: projectId,
      jobId,
      signal,
      onJob: ({ stage }) => isCurrent(publication) && showStage(68, stage),
    }),
  );
  if (!isApiSuccess(prepared)) throw new PublishFailure(prepared);

  updatePublishProgress({
    requestId,
    phase: "publishing",
    progress: 82,
    title: createPublishI18nText("publishingVersionTitle"),
    message: createPublishI18nText("publishingVersionMessage"),
  });
  const upload = { workflowId: projectId, jobId, signal };
  // The preparation takes time, in which another upload can replace this one. Asking just before
  // the publish request turns that into a 409 instead of publishing.
  if (await continueAfter(publication, isUploadReplaced(upload))) {
    throw new PublishFailure({ errCode: 409, errMessage: i18n.t("projectUploadedMeanwhile") });
  }
  const options = { signal, sourceMode, executionTargets };
  // Awaited directly, without `continueAfter`, so an answer that comes after the user has stopped
  // is still handled and its version noted below.
  const published = await apiClient.publish(projectId, releaseLog, options);
  const { data } = published;
  if (!isApiSuccess(published) || !data) {
    // There may be a version all the same, of which the answer was lost.
    if (isCurrent(publication)) void reloadVersions(projectId);
    throw new PublishFailure(published);
  }
  noteLocalVersion(projectId, data.version);
  // `nextVersion` describes the open project, so it is left alone if the user has moved to another
  // one; the output is set either way.
  useDesktopStore.setState(({ selectedWorkflow }) => ({
    ...(selectedWorkflow === projectId && { nextVersion: data.nextVersion }),
    output: { type: "publish", result: data },
  }));
  showPublished(publication, data.version, "publishVersionMessage");
  void reloadVersions(projectId);
}

/** A version that came while the user was stopping is there nevertheless. */
function showPublished(
  { requestId, projectName }: Publication,
  version: string,
  messageKey: "publishVersionMessage" | "projectGroupPublishCompleteMessage",
): void {
  if (!isPublishRequestCurrent(requestId)) return;
  endPublishProgress({
    requestId,
    phase: "success",
    title: createPublishI18nText("publishComplete"),
    message: createPublishI18nText(messageKey, { name: projectName, version }),
    version,
  });
  endPublishAction();
}

/** What the server has of the project now, in its list and where it is open. */
export async function reloadVersions(projectId: string): Promise<void> {
  // The two reads run side by side, and the promise rejects if either of them does.
  await Promise.all([refreshServerProjects(), loadVersions(projectId)]);
}
