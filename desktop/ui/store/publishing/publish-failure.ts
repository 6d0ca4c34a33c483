import { translateOrvantaError } from "@orvanta/shared/i18n";
import {
  createPublishFailureText,
  createPublishRawText,
  formatPublishCancelledMessage,
  formatPublishCancelledTitle,
  formatPublishProgressText,
  readPublishStepPhase,
  type PublishText,
} from "../../model/publishing/index.ts";
import type { ApiResponse } from "../../server/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { endPublishProgress, failPublishProgress } from "../versions/index.ts";
import { isProjectGroup, type Publication } from "./publication.ts";

/** An answer with which a step ends the publishing. */
export class PublishFailure extends Error {
  readonly answer: ApiResponse;
  readonly text: PublishText;

  constructor(
    answer: ApiResponse,
    text: PublishText = createPublishFailureText(answer.errMessage, answer.data),
  ) {
    super(answer.errMessage);
    this.answer = answer;
    this.text = text;
  }
}

/** For the error that says why the last publishing has ended. */
let takeBackError = () => {};

/** Says so below every screen: the user may have left the place where the publishing is shown. */
export function tellPublishEnd(message: PublishText, errCode: number, data?: unknown): void {
  takeBackError = showError(formatPublishProgressText(message), errCode, { data });
}

export function takeBackPublishEnd(): void {
  takeBackError();
}

/** Shows at which step it has ended, and why. */
export function showPublishFailure(publication: Publication, error: unknown): void {
  const { publishProgress } = useDesktopStore.getState();
  if (!publishProgress) return;
  const { requestId } = publication;
  const step = readPublishStepPhase(publishProgress);
  const { answer, text } = error instanceof PublishFailure ? error : readCaughtError(error);
  const { errCode, errMessage, data } = answer;
  // The application ends its tool when it is closed, and a request can be ended from elsewhere. Any other
  // failure may name a file or a project that is called "cancelled".
  const isCancelled =
    step === "uploading" ? /^Upload cancelled\.$/m.test(errMessage) : errCode === 499;
  const message = isCancelled ? formatPublishCancelledMessage(step) : text;
  tellPublishEnd(message, errCode, data);
  if (isCancelled) {
    const title = formatPublishCancelledTitle(step);
    endPublishProgress({ requestId, phase: "cancelled", resultPhase: step, title, message });
    return;
  }
  const titleKey =
    step === "preparing"
      ? "serverPreparationFailed"
      : step === "uploading" && isProjectGroup(publication)
        ? "projectGroupPublishFailed"
        : "publishFailed";
  failPublishProgress(requestId, step, titleKey, message);
}

/** Something has failed in the window or in its host. */
function readCaughtError(error: unknown): Pick<PublishFailure, "answer" | "text"> {
  const errMessage = translateOrvantaError(error);
  return { answer: { errCode: -1, errMessage }, text: createPublishRawText(errMessage) };
}
