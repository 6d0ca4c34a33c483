/** The account as its owner changes it: on the server first, then in everything that shows it here. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";
import { readFilledString } from "@orvanta/shared/json";
import {
  createApiClient,
  type ApiClient,
  type ApiResponse,
  type Cancellable,
} from "../../server/index.ts";
import { createServerWait, setConnection, useDesktopStore } from "../../store/index.ts";

const [beginChange, leaveAccountChange] = createServerWait();
export { leaveAccountChange };

/** What its owner may change in words. */
export type AccountDetails = Pick<WorkflowAuthUser, "displayName" | "email">;

/** Takes effect at once. Answers what has gone wrong, if anything has. */
export function uploadAvatar(image: File): Promise<string | undefined> {
  return changeAccount(
    (server, options) => server.uploadMyAvatar(image, options),
    (answer) => {
      const avatarUrl = readFilledString(answer?.avatarUrl);
      return avatarUrl ? { avatarUrl } : {};
    },
    "avatarUploadFailedFallback",
  );
}

/** Sends only what is given. Answers what has gone wrong, if anything has. */
export function saveDetails(change: Partial<AccountDetails>): Promise<string | undefined> {
  return changeAccount(
    (server, options) => server.updateMe(change, options),
    () => change,
    "profileSaveFailedFallback",
  );
}

async function changeAccount<Data>(
  send: (server: ApiClient, options: Cancellable) => Promise<ApiResponse<Data>>,
  readChange: (answer: Data | undefined) => Partial<WorkflowAuthUser>,
  failure: MessageKey<"desktop">,
): Promise<string | undefined> {
  const { serverUrl, apiKey, user: asked } = useDesktopStore.getState().connection;
  const answer = await send(createApiClient(serverUrl, apiKey), { signal: beginChange() });
  const { errCode, errMessage, data } = answer;
  if (errCode !== 0) return errMessage || translateDesktop(failure);
  const { user } = useDesktopStore.getState().connection;
  // Somebody else may have signed in since.
  if (user && user.userId === asked?.userId)
    setConnection({ user: { ...user, ...readChange(data) } });
  return undefined;
}
