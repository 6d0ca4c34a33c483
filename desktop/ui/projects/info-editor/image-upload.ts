import { translateDesktop } from "@orvanta/shared/i18n";
import type { LocalProjectServerBinding } from "../../../host/local-projects/types.ts";
import { isSignedInTo, type ConnectionState } from "../../model/connection/index.ts";

/** What is needed for an image of one's own, or which images there can be. */
export function describeImageUpload(
  binding: LocalProjectServerBinding | undefined,
  connection: ConnectionState,
): string {
  if (!binding) return translateDesktop("imageUploadRequiresCloudApp");
  const { serverUrl } = binding;
  return isSignedInTo(connection, serverUrl)
    ? translateDesktop("imageUploadFormatHint")
    : translateDesktop("imageUploadRequiresLoginUrl", { serverUrl });
}
