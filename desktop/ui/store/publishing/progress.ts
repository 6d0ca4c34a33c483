import type { PublishProgress } from "../../model/publishing/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** A late step of an earlier publishing changes nothing. */
export function updatePublishProgress(
  patch: Pick<PublishProgress, "requestId"> & Partial<PublishProgress>,
): void {
  const { publishProgress } = useDesktopStore.getState();
  if (publishProgress?.requestId !== patch.requestId) return;
  useDesktopStore.setState({ publishProgress: { ...publishProgress, ...patch } });
}

/** False once the user has stopped it or begun another one. */
export function isPublishRequestCurrent(requestId: string): boolean {
  const { publishProgress } = useDesktopStore.getState();
  return publishProgress?.requestId === requestId && publishProgress.phase !== "cancelled";
}
