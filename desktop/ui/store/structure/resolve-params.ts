/*
 * Gets the values for a project's parameter form from the project's own code, on the server or on
 * this machine. The source of the project decides the way: a server project is asked through the
 * API client for the selected target, a local one through the host. Both ways return the data or
 * throw an error with a readable message, and both let an abort win over whatever answer came in.
 */
import {
  getCurrentLocale,
  i18n,
  translateDesktop,
  translateOrvantaError,
} from "@orvanta/shared/i18n";
import { createId } from "@orvanta/shared/records";
import type { WorkflowParamResolveResult } from "orvanta";
import type { ParamResolveRequest } from "../../../host/tool/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import { apiClient, createWorkflowRunError } from "../../server/index.ts";
import { readOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

interface ResolveParamsOptions {
  /** Its abort ends the process that works on the answer, too. */
  signal?: AbortSignal;
  /** Another project than the open one. */
  project?: { workflowId: string; source: ProjectSource };
}

/** Asks the code of a project what its form shows. Fails with the reason that it gives. */
export async function resolveParams(
  request: ParamResolveRequest,
  { signal, project = readOpenProject() }: ResolveParamsOptions = {},
): Promise<WorkflowParamResolveResult> {
  signal?.throwIfAborted();
  const { workflowId, source } = project;
  if (!workflowId) throw new Error(translateDesktop("openProjectFirst"));
  if (source === "local") return resolveLocally(workflowId, request, signal);
  const { selectedTarget } = useDesktopStore.getState();
  const answer = await apiClient.resolveParams(workflowId, selectedTarget, request, { signal });
  // Checked before the answer is read, so an abandoned request ends as an abort and not as a
  // failed run.
  signal?.throwIfAborted();
  if (answer.errCode === 0 && answer.data) return answer.data;
  throw createWorkflowRunError(answer);
}

async function resolveLocally(
  workflowId: string,
  request: ParamResolveRequest,
  signal?: AbortSignal,
): Promise<WorkflowParamResolveResult> {
  const host = window.orvantaDesktop;
  // Made here rather than by the host, so that the process can be cancelled before it has
  // answered.
  const requestId = createId("req");
  const cancel = () => void host.cancelOrvantaCli(requestId);
  // Nothing is awaited between the first check of the signal and this line, so no abort can fall
  // in between.
  signal?.addEventListener("abort", cancel, { once: true });
  try {
    const locale = getCurrentLocale();
    const answer = await host.resolveLocalProjectParams(workflowId, request, locale, requestId);
    signal?.throwIfAborted();
    if (answer.ok) return answer.data;
    const message = translateOrvantaError(answer.error, i18n.t("cannotPrepareProjectParams"));
    throw new Error(message, { cause: answer.error });
  } finally {
    // The signal may live on after the answer, and a later abort must not cancel a request that is
    // over.
    signal?.removeEventListener("abort", cancel);
  }
}
