/*
 * Signs a person in through the browser and saves the key that the server grants. The start
 * request yields a device code and a page; the page is shown and opened, and the server is then
 * polled with that code until it grants, refuses or the flow expires. A failed answer to either
 * request is reported and ends the command before anything is saved. The key goes into the saved
 * configuration, while the printed result carries just its prefix.
 */
import { setTimeout } from "node:timers/promises";
import { writeCliAuthConfig, type WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { i18n } from "@orvanta/shared/i18n";
import { createCliError } from "../../cli-error.ts";
import type { ParsedWorkspaceArgs, ServerConnection } from "../arguments.ts";
import { fetchApi } from "../server/requests.ts";
import {
  createUnexpectedAnswerError,
  isSuccess,
  printApiResponse,
  reportFailure,
  type ApiResponse,
} from "../server/response.ts";
import { openExternalBrowser } from "./browser.ts";

const DEFAULT_DEVICE_FLOW_CLIENT_NAME = "Orvanta Workspace CLI";

/** What the server hands out for one sign-in that a person approves in the browser. */
interface DeviceFlow {
  deviceCode: string;
  /** Shown here and on the verification page, to be compared. */
  userCode: string;
  verificationUri: string;
  /** The same page with the user code filled in. */
  verificationUriComplete?: string;
  intervalSeconds: number;
  expiresAt: string;
}

interface DeviceToken {
  accessToken: string;
  /** Where it is absent or null, the key's own holds. */
  expiresAt?: string | null;
  apiKey?: { prefix?: string; expiresAt?: string };
  user?: WorkflowAuthUser;
}

export async function commandLogin({ options }: ParsedWorkspaceArgs): Promise<void> {
  const server = options.server.trim();
  if (!server) throw createCliError("loginRequiresServer");
  // The token is empty because there is no key yet; both requests turn authorization off, so it
  // isn't sent.
  const connection = { server, token: "" };
  const started = await fetchApi<DeviceFlow>(connection, "/api/auth/device/start", {
    method: "POST",
    body: { clientName: DEFAULT_DEVICE_FLOW_CLIENT_NAME, source: "cli" },
    auth: false,
  });
  if (!isSuccess(started)) return reportFailure(started);

  const flow = started.data;
  const url = flow.verificationUriComplete || flow.verificationUri;
  const prompt = i18n.t("deviceLoginPrompt", { ns: "cli", url, code: flow.userCode });
  process.stderr.write(`${prompt}\n`);
  openExternalBrowser(url);

  const approved = await waitForDeviceToken(connection, flow);
  if (!isSuccess(approved)) return reportFailure(approved);

  const { accessToken, apiKey, user } = approved.data;
  const expiresAt = approved.data.expiresAt ?? apiKey?.expiresAt;
  // Checked before saving, so that an answer without a usable key can't replace an earlier login.
  if (typeof accessToken !== "string" || !accessToken.trim()) throw createUnexpectedAnswerError();
  await writeCliAuthConfig({
    serverUrl: server,
    apiKey: accessToken,
    expiresAt,
    user,
    source: "device_flow",
  });
  const data = { loggedIn: true, serverUrl: server, user, expiresAt, apiKeyPrefix: apiKey?.prefix };
  printApiResponse({ errCode: 0, errMessage: "", data });
}

/** Asks until the person has decided, or the code has expired. */
export async function waitForDeviceToken(
  connection: ServerConnection,
  { deviceCode, intervalSeconds, expiresAt }: DeviceFlow,
): Promise<ApiResponse<DeviceToken>> {
  // Without the fallback, a missing interval would turn the Math.max results into NaN, and the
  // pauses would all but vanish.
  const interval = intervalSeconds || 0;
  const deadline = Date.parse(expiresAt);
  // A deadline that is no time never comes.
  while (!(Date.now() >= deadline)) {
    const response = await fetchApi<DeviceToken & { retryAfterSeconds?: unknown }>(
      connection,
      "/api/auth/device/token",
      { method: "POST", body: { deviceCode }, auth: false },
    );
    // Success is judged by the code alone; whether data came with it is left to the caller.
    if (response.errCode === 0) return response;
    if (response.errMessage === "slow_down") {
      await waitSeconds(readRetryDelay(response.data?.retryAfterSeconds, interval));
    } else if (response.errMessage === "authorization_pending") {
      await waitSeconds(Math.max(interval, 1));
    } else {
      return response;
    }
  }
  // Has the shape of a server's refusal, so the caller reports it in the same way.
  return { errCode: 409, errMessage: "expired_token" };
}

/**
 * Takes the server's delay only if it is a positive number. Otherwise it doubles the interval,
 * with five seconds as the least: an interval of 0 gives 5, one of 4 gives 8. The result holds for
 * one pause, as the interval itself isn't raised.
 */
function readRetryDelay(retryAfterSeconds: unknown, interval: number): number {
  return typeof retryAfterSeconds === "number" && retryAfterSeconds > 0
    ? retryAfterSeconds
    : Math.max(interval * 2, 5);
}

function waitSeconds(seconds: number): Promise<void> {
  return setTimeout(seconds * 1000);
}
