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

/** Tells each new stage as it is reached, and answers the outcome as an envelope. */
export async function waitForPreparation(
  connection: ServerConnection,
  workflowId: string,
  jobId: string,
  { pollIntervalMs = 1000 } = {},
): Promise<ApiResponse> {
  let lastStage = "";
  while (true) {
    const response = await getPreparation(connection, workflowId, jobId);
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
