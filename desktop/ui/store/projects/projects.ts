/** Opens projects and reads what they consist of. */
import { getCurrentLocale, i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import type { WorkflowParamResolveResult } from "orvanta";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { ParamResolveRequest } from "../../../host/tool/index.ts";
import {
  listLocalProjectsForStore,
  normalizeLocalWorkflowStructure,
  readStructureFailure,
} from "../../model/projects/index.ts";
import { loadRunHistory, showRun } from "../runs/run-history.ts";
import { showError, useDesktopStore, type DesktopState } from "../record/index.ts";

export async function loadWorkflows(): Promise<void> {
  const { localProjects, hydrated, error } = await listLocalProjectsForStore(window.orvantaDesktop);
  useDesktopStore.setState({ localProjects, localProjectsHydrated: hydrated });
  if (error) showError(error);
}

/** Lets the user choose a folder, and opens the project in it. */
export async function importLocalFolder(): Promise<void> {
  try {
    const opened = await window.orvantaDesktop.importLocalProjectFolder();
    if (!opened) return;
    await loadWorkflows();
    await selectWorkflow(opened.project.id);
  } catch (error) {
    const title = i18n.t("unrecognizedProjectTitle", { ns: "desktop" });
    showError(`${title}: ${translateOrvantaError(error)}`);
  }
}

export async function selectWorkflow(workflowId: string): Promise<void> {
  const { localRunRecords } = useDesktopStore.getState();
  useDesktopStore.setState({ selectedWorkflow: workflowId, structure: null, runHistory: [] });
  // Whoever comes back to a run that goes on wants to see it.
  const openRun = localRunRecords[workflowId]?.find(
    ({ status, conversationId }) => status === "running" && !conversationId,
  );
  showRun(openRun ?? null);
  await Promise.all([loadStructure(), loadRunHistory()]);
}

/** Takes a project off the list. Its folder stays on the disk. */
export async function deleteProject(projectId: string): Promise<void> {
  try {
    await window.orvantaDesktop.removeLocalProjectRegistration(projectId);
  } catch (error) {
    showError(error);
    return;
  }
  useDesktopStore.setState(({ localProjects }) => ({
    localProjects: localProjects.filter(({ id }) => id !== projectId),
  }));
  if (useDesktopStore.getState().selectedWorkflow === projectId) await selectWorkflow("");
}

/** Counts the requests for a structure: only the answer to the newest is shown. */
let structurePreviewRequestGeneration = 0;

/** Reads the entrypoints and parameters of the selected project from its sources as they are now. */
export async function loadStructure(): Promise<void> {
  const project = readSelectedProject(useDesktopStore.getState());
  if (!project) return;
  const { id, name } = project;
  const generation = (structurePreviewRequestGeneration += 1);
  const show = (change: Partial<DesktopState>) => {
    if (generation !== structurePreviewRequestGeneration) return;
    useDesktopStore.setState({ structureLoading: false, ...change });
  };

  useDesktopStore.setState({ structureLoading: true, structureError: "" });
  try {
    const inspection = await window.orvantaDesktop.inspectLocalProjectStructure(id);
    const structure = normalizeLocalWorkflowStructure(id, name, inspection.structure);
    show(structure ? { structure } : { structureError: readStructureFailure(inspection) });
  } catch (error) {
    show({ structureError: translateOrvantaError(error) });
  }
}

/** Asks the code of the selected project what its form shows. Fails with the reason that it gives. */
export async function resolveParams(
  request: ParamResolveRequest,
): Promise<WorkflowParamResolveResult> {
  const { selectedWorkflow } = useDesktopStore.getState();
  const answer = await window.orvantaDesktop.resolveLocalProjectParams(
    selectedWorkflow,
    request,
    getCurrentLocale(),
  );
  if (answer.ok) return answer.data;
  const message = translateOrvantaError(answer.error, i18n.t("cannotPrepareProjectParams"));
  throw new Error(message, { cause: answer.error });
}

export function readSelectedProject({
  localProjects,
  selectedWorkflow,
}: Pick<DesktopState, "localProjects" | "selectedWorkflow">): LocalProjectSummary | undefined {
  return localProjects.find(({ id }) => id === selectedWorkflow);
}
