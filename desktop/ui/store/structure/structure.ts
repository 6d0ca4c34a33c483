import { translateOrvantaError } from "@orvanta/shared/i18n";
import {
  normalizeLocalWorkflowStructure,
  projectUsesExecutor,
  readStructureFailure,
  type WorkflowStructureResult,
} from "../../model/projects/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { createNewestCheck, useDesktopStore, type DesktopState } from "../record/index.ts";

type Files = { path: string; content: string }[];

/** Only the answer to the newest is shown. */
const startNewest = createNewestCheck();

/** Each inspection takes a process of its own. By project id. */
const inspections = new Map<string, Promise<unknown>>();

/** Reads the entrypoints, parameters and tools of the open project, which has none without an executor. */
export async function loadStructure(
  projectId = useDesktopStore.getState().selectedWorkflow,
  target = useDesktopStore.getState().selectedTarget,
): Promise<void> {
  const { workflows, selectedProjectSource } = useDesktopStore.getState();
  if (!projectId || !projectUsesExecutor(workflows, projectId, selectedProjectSource)) {
    return showNoStructure();
  }
  if (selectedProjectSource === "local") return previewStructure();
  const isCurrent = startRequest();
  const answer = await apiClient.getStructure(projectId, target);
  if (!isCurrent()) return;
  if (isApiSuccess(answer)) showStructure({ structure: answer.data ?? null });
  else showStructure({ structure: null, structureError: answer.errMessage });
}

/** The same for a project on this machine, with what the user has not saved yet. A failure leaves the last one. */
export async function previewStructure(files?: Files): Promise<void> {
  const { workflows, selectedWorkflow: projectId } = useDesktopStore.getState();
  if (!projectId) return;
  if (!projectUsesExecutor(workflows, projectId, "local")) return showNoStructure();
  const isCurrent = startRequest();
  // Of those that wait only the newest goes on, and reads what has been typed until then.
  while (inspections.has(projectId)) {
    await inspections.get(projectId);
    if (!isCurrent()) return;
  }
  const inspection = inspect(projectId, files ?? readUnsavedProject());
  inspections.set(projectId, inspection);
  const change = await inspection;
  inspections.delete(projectId);
  if (isCurrent()) showStructure(change);
}

function startRequest(): () => boolean {
  const isNewest = startNewest();
  const isOpen = noteOpenProject();
  useDesktopStore.setState({ structureLoading: true, structureError: "" });
  return () => isNewest() && isOpen();
}

function showNoStructure(): void {
  startNewest();
  showStructure({ structure: null });
}

function showStructure(change: Partial<DesktopState>): void {
  useDesktopStore.setState({ structureLoading: false, structureError: "", ...change });
}

/** None where the folder holds all that there is: the host reads it there. */
function readUnsavedProject(): Files {
  const { files, dirtyFilePaths } = useDesktopStore.getState();
  if (dirtyFilePaths.length === 0) return [];
  // There may be megabytes of others.
  const sources = files.filter(({ path }) => isStructureSource(path));
  return sources.map(({ path, content }) => ({ path, content }));
}

/** Whether an inspection reads the file: no other tells of the structure. */
export function isStructureSource(path: string): boolean {
  return /(?<!\.d)\.ts$/.test(path) || path === "package.json";
}

/**
 * An executor that can't be read, as while it is being written, counts as that of a conversation. Where the project
 * is something else, its form stays, and this says why it isn't the newest.
 */
function readMisreading(
  projectId: string,
  { structure }: WorkflowStructureResult,
): string | undefined {
  const { localProjects } = useDesktopStore.getState();
  const known = localProjects.find(({ id }) => id === projectId)?.projectType;
  if (known === structure.projectType) return undefined;
  return structure.diagnostics.warnings
    .map(({ message, location: { file, line, column } }) => `${file}:${line}:${column}: ${message}`)
    .join("\n");
}

async function inspect(projectId: string, files: Files): Promise<Partial<DesktopState>> {
  try {
    const answer = await window.orvantaDesktop.inspectLocalProjectStructure(projectId, files);
    if (answer.exitCode !== 0 || !answer.structure) {
      return { structureError: readStructureFailure(answer) };
    }
    const { selectedWorkflowName } = useDesktopStore.getState();
    const name = selectedWorkflowName || projectId;
    const structure = normalizeLocalWorkflowStructure(projectId, name, answer.structure);
    if (!structure) {
      return { structureError: "Local structure returned an unexpected report format." };
    }
    const structureError = readMisreading(projectId, structure);
    return structureError ? { structureError } : { structure };
  } catch (error) {
    return { structureError: translateOrvantaError(error) };
  }
}
