import { getCurrentLocale, i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkflowParamResolveResult } from "orvanta";
import type { ParamResolveRequest } from "../../../host/tool/index.ts";
import { apiClient, createWorkflowRunError } from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** Asks the code of the open project what its form shows. Fails with the reason that it gives. */
export async function resolveParams(
  request: ParamResolveRequest,
): Promise<WorkflowParamResolveResult> {
  const { selectedWorkflow, selectedProjectSource, selectedTarget } = useDesktopStore.getState();
  if (selectedProjectSource === "server") {
    const answer = await apiClient.resolveParams(selectedWorkflow, selectedTarget, request);
    if (answer.errCode === 0 && answer.data) return answer.data;
    throw createWorkflowRunError(answer);
  }
  const answer = await window.orvantaDesktop.resolveLocalProjectParams(
    selectedWorkflow,
    request,
    getCurrentLocale(),
  );
  if (answer.ok) return answer.data;
  const message = translateOrvantaError(answer.error, i18n.t("cannotPrepareProjectParams"));
  throw new Error(message, { cause: answer.error });
}
