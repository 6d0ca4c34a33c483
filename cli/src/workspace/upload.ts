/*
 * Turns a local project into a draft on the server and, when release notes are given, publishes
 * that draft. The path runs from the workflow argument through the package context to a workflow
 * id, then to an archive that is sent, and a job that is waited for. The id of that job ties the
 * steps together: it tells when the package is prepared and whether a later upload has taken its
 * place before publishing.
 */
import path from "node:path";
import { i18n } from "@orvanta/shared/i18n";
import { createCliError } from "../cli-error.ts";
import {
  requireLogin,
  requirePositional,
  type ParsedWorkspaceArgs,
  type ServerConnection,
} from "./arguments.ts";
import {
  resolveRequestedExecutionTargets,
  resolveRequestedSourceMode,
  type ExecutionTargets,
} from "./execution-targets.ts";
import { shouldUseProjectGroupUpload } from "./option-rules.ts";
import { readWorkflowPackageContext } from "./package-context.ts";
import { packWorkflow, removeAfterSending } from "./packing/pack.ts";
import { assertIsNoCopy, ensureWorkflowProjectCreated } from "./server-projects.ts";
import { isUploadReplaced, waitForPreparation } from "./server/preparation.ts";
import { publishDraft } from "./server/releases.ts";
import { createLocaleHeader, sendArchive } from "./server/requests.ts";
import { isSuccess, printApiResponse, reportFailure, reportResult } from "./server/response.ts";

/** Makes the local project the server's new draft, and publishes it when there are release notes. */
export async function commandUpload(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const workflowArg = requirePositional(parsed, 0, "workflow");
  const { options } = parsed;
  // A project group goes its own way before anything of a single project is read; its module is
  // loaded only then.
  if (shouldUseProjectGroupUpload(options)) {
    const { commandProjectGroupUpload } = await import("./project-groups/upload.ts");
    return commandProjectGroupUpload(parsed, workflowArg);
  }

  const context = await readWorkflowPackageContext(workflowArg, options.path);
  // Has to come before the creation below, which may already leave a new project on the server.
  if (options.create) await assertIsNoCopy(options, context);
  const workflowId = options.create
    ? await ensureWorkflowProjectCreated(options, context)
    : context.workflowId;
  if (!workflowId) throw createCliError("workflowIdRequired");

  const archivePath = options.file
    ? path.resolve(options.file)
    : await packWorkflow(workflowArg, options.output, options.path);
  // Only an archive packed here without an output path is removed. The disposal runs on every way
  // out of the function, a thrown error included; a file that the user named stays.
  await using _ = options.file || options.output ? undefined : removeAfterSending(archivePath);
  const targets = resolveRequestedExecutionTargets(options, context.projectType);
  const uploaded = await uploadPackage(options, workflowId, archivePath, targets);
  if (!isSuccess(uploaded)) return reportFailure(uploaded);
  if (options.noWait) return printApiResponse(uploaded);

  const { jobId } = uploaded.data;
  const prepared = await waitForPreparation(options, workflowId, jobId);
  reportResult(prepared);
  // Only missing notes end the command here: an empty text still publishes.
  if (prepared.errCode !== 0 || options.releaseLog === undefined) return;
  // Waiting takes time, in which another upload may have become the draft. Without this look,
  // these notes would be published with somebody else's package.
  if (await isUploadReplaced(options, workflowId, jobId)) {
    return reportFailure({ errCode: 409, errMessage: i18n.t("projectUploadedMeanwhile") });
  }
  const sourceMode = resolveRequestedSourceMode(options, targets);
  await publishDraft(options, workflowId, {
    releaseLog: options.releaseLog,
    sourceMode,
    executionTargets: targets,
  });
}

function uploadPackage(
  connection: ServerConnection,
  workflowId: string,
  archivePath: string,
  targets?: ExecutionTargets,
) {
  return sendArchive<{ jobId: string }>(
    connection,
    `/api/workflows/${encodeURIComponent(workflowId)}/package`,
    archivePath,
    targets,
    createLocaleHeader(),
  );
}
