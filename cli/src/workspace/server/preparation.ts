/** The work that the server does after an upload, before the draft can run. */
import { setTimeout } from "node:timers/promises";
import { i18n } from "@orvanta/shared/i18n";
import {
  requireLogin,
  requirePositional,
  type ParsedWorkspaceArgs,
  type ServerConnection,
} from "../arguments.ts";
import { fetchApi } from "./requests.ts";
import { isSuccess, reportResult, type ApiResponse } from "./response.ts";

export interface ServerPreparationJob {
  jobId: string;
  /** "success", "failed", or anything else while the work goes on. */
  status: string;
  /** Such as "queued", "extracting", "installing", "bundling" or "committing". */
  stage: string;
  /** What a successful preparation yields. */
  result?: unknown;
  failureReason?: string;
}

export async function commandPreparation(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const workflowId = requirePositional(parsed, 0, "workflow");
  const jobId = requirePositional(parsed, 1, "jobId");
  reportResult(await getPreparation(parsed.options, workflowId, jobId));
}

export function getPreparation(
  connection: ServerConnection,
  workflowId: string,
  jobId: string,
): Promise<ApiResponse<ServerPreparationJob>> {
  const job = encodeURIComponent(jobId);
  return fetchApi(
    connection,
    `/api/workflows/${encodeURIComponent(workflowId)}/preparations/${job}`,
  );
}

/** Whether another upload has come since: the server would publish that one in the place of this. */
export async function isUploadReplaced(
  connection: ServerConnection,
  workflowId: string,
  jobId: string,
): Promise<boolean> {
  // A server that doesn't say keeps nobody from publishing.
  const latest = await getPreparation(connection, workflowId, "latest").catch(() => undefined);
  if (!latest || !isSuccess(latest)) return false;
  return latest.data.jobId !== jobId && latest.data.status !== "failed";
}

/** With the pauses between them, they take about a minute. */
const MAX_LOST_LOOKS = 5;

/** Tells each new stage as it is reached, and answers the outcome as an envelope. */
export async function waitForPreparation(
  connection: ServerConnection,
  workflowId: string,
  jobId: string,
  { pollIntervalMs = 1000 } = {},
): Promise<ApiResponse> {
  let lastStage = "";
  let lostLooks = 0;
  while (true) {
    let response;
    try {
      response = await getPreparation(connection, workflowId, jobId);
      lostLooks = 0;
    } catch (failure) {
      // The server goes on, whatever stands between it and the command.
      if (lostLooks === MAX_LOST_LOOKS) throw failure;
      lostLooks += 1;
      await setTimeout(pollIntervalMs * 2 ** lostLooks);
      continue;
    }
    if (!isSuccess(response)) return response;
    const { status, stage, result, failureReason } = response.data;
    if (stage !== lastStage) {
      lastStage = stage;
      process.stderr.write(`${i18n.t("preparationProgress", { ns: "cli", status, stage })}\n`);
    }
    if (status === "success") return { errCode: 0, errMessage: "", data: result };
    if (status === "failed") {
      const errMessage = failureReason ?? `Preparation failed during ${stage}.`;
      return { errCode: 500, errMessage, data: response.data };
    }
    await setTimeout(pollIntervalMs);
  }
}
