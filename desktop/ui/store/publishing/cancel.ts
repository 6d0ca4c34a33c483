import { isSameDataOwner } from "../../model/connection/index.ts";
import {
  formatPublishCancelledMessage,
  formatPublishCancelledTitle,
  readPublishStepPhase,
} from "../../model/publishing/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { endPublishProgress, noteClosedPreparation } from "../versions/index.ts";
import { abortPublication } from "./publication.ts";
import { endPublishAction, reloadVersions } from "./publish.ts";
import { takeBackPublishEnd, tellPublishEnd } from "./publish-failure.ts";

/** Stops what is still to come. What the server has begun goes on there. */
export async function cancelPublish(): Promise<void> {
  const { publishProgress } = useDesktopStore.getState();
  if (!publishProgress?.canCancel) return;
  const { requestId, workflowId } = publishProgress;
  const step = readPublishStepPhase(publishProgress);
  abortPublication();
  // Where it fails there is nothing to end.
  await window.orvantaDesktop.cancelOrvantaCli(requestId).catch(() => {});
  const { publishProgress: current } = useDesktopStore.getState();
  if (current?.requestId !== requestId || !current.canCancel) return;

  const message = formatPublishCancelledMessage(step);
  endPublishProgress({
    requestId,
    phase: "cancelled",
    resultPhase: step,
    title: formatPublishCancelledTitle(step),
    message,
  });
  endPublishAction();
  tellPublishEnd(message, 499);
  if (step === "publishing") await reloadVersions(workflowId);
}

/** What somebody publishes is not finished with the key of the next who signs in. Called once for each page. */
export function stopPublishingWithOwner(): void {
  useDesktopStore.subscribe(({ connection }, before) => {
    if (!isSameDataOwner(before.connection, connection)) void cancelPublish();
  });
}

/** Puts the last publishing away. One that is still under way is stopped first, and stays in sight. */
export function resetPublishProgress(): void {
  const { publishProgress } = useDesktopStore.getState();
  if (publishProgress?.canCancel) {
    void cancelPublish();
    return;
  }
  if (publishProgress) noteClosedPreparation(publishProgress);
  useDesktopStore.setState({ publishProgress: null });
  // The user has read it where the publishing was shown.
  takeBackPublishEnd();
}
