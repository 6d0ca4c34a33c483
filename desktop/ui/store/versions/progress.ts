import type { MessageKey } from "@orvanta/shared/i18n";
import { readCurrentTime } from "@orvanta/shared/records";
import {
  createPublishI18nText,
  type PublishProgress,
  type PublishStep,
  type PublishText,
} from "../../model/publishing/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** A late step of an earlier publishing changes nothing. */
export function updatePublishProgress(
  patch: Pick<PublishProgress, "requestId"> & Partial<PublishProgress>,
): void {
  const { publishProgress } = useDesktopStore.getState();
  if (publishProgress?.requestId !== patch.requestId) return;
  useDesktopStore.setState({ publishProgress: { ...publishProgress, ...patch } });
}

/** Shows how it has ended. */
export function endPublishProgress(
  end: Pick<PublishProgress, "requestId" | "phase" | "title" | "message"> &
    Partial<PublishProgress>,
): void {
  const finishedAt = readCurrentTime();
  updatePublishProgress({ progress: 100, canCancel: false, finishedAt, ...end });
}

/** Shows in which step it has failed, and why. */
export function failPublishProgress(
  requestId: string,
  step: PublishStep,
  titleKey: MessageKey<"desktop">,
  message: PublishText,
): void {
  endPublishProgress({
    requestId,
    phase: "failed",
    resultPhase: step,
    title: createPublishI18nText(titleKey),
    message,
    errMessage: message,
  });
}

/** False once the user has stopped it or begun another one. */
export function isPublishRequestCurrent(requestId: string): boolean {
  const { publishProgress } = useDesktopStore.getState();
  return publishProgress?.requestId === requestId && publishProgress.phase !== "cancelled";
}
