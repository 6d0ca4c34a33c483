import {
  DEVELOPER_ASSISTANT_BUILTIN_ID,
  filterDeveloperAssistantTools,
  isDeveloperAssistantProject,
  type WorkspaceTarget,
} from "@orvanta/shared/developer-assistant";
import {
  getCurrentLocale,
  translateDesktop,
  translateOrvantaI18nDescriptor,
} from "@orvanta/shared/i18n";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import {
  createLocalProjectSummary,
  getProjectDisplayName,
  isConversationStructureEnabled,
  normalizeLocalWorkflowStructure,
  readStructureFailure,
  type WorkflowStructureResult,
} from "../../model/projects/index.ts";
import { refreshLocalProjects } from "../projects/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** What the assistant's panel shows: the conversations of one project about another one, or about a folder. */
export interface DeveloperAssistantPanelContext {
  target: WorkspaceTarget;
  /** The assistant's own project. */
  workflowId: string;
  /** With the tools alone that it may use on the target. */
  structure: WorkflowStructureResult;
}

/** The assistant's own project, once it is installed. */
export function findDeveloperAssistant(): LocalProjectSummary | undefined {
  return useDesktopStore.getState().localProjects.find(isDeveloperAssistantProject);
}

/** Installs or updates the assistant, and reads how one talks with it. Fails with what the user is to know. */
export async function createAssistantPanelContext(
  target: WorkspaceTarget,
): Promise<DeveloperAssistantPanelContext> {
  await installAssistant();
  await refreshLocalProjects();
  const assistant = findDeveloperAssistant();
  if (!assistant) throw new Error(translateDesktop("assistantRegistrationPending"));
  const structure = await inspectAssistant(assistant);
  return {
    target,
    workflowId: assistant.id,
    structure: scopeDeveloperAssistantStructure(structure, readProjectType(target)),
  };
}

function readProjectType(target: WorkspaceTarget): WorkflowProjectType | undefined {
  if (target.kind === "folder") return undefined;
  const { localProjects } = useDesktopStore.getState();
  return localProjects.find(({ id }) => id === target.projectId)?.projectType;
}

async function installAssistant(): Promise<void> {
  const state = await window.orvantaDesktop.installBuiltinProject(DEVELOPER_ASSISTANT_BUILTIN_ID);
  const { status, installedVersion, errorI18n, error } = state;
  // An update that has failed leaves the version before it, which goes on working.
  if (status !== "failed" || installedVersion) return;
  const fallback = error || translateDesktop("assistantInstallFailed");
  throw new Error(translateOrvantaI18nDescriptor(errorI18n, fallback));
}

async function inspectAssistant(assistant: LocalProjectSummary): Promise<WorkflowStructureResult> {
  const { id } = assistant;
  const answer = await window.orvantaDesktop.inspectLocalProjectStructure(id, []);
  if (answer.exitCode !== 0 || !answer.structure) {
    throw new Error(readStructureFailure(answer, translateDesktop("assistantStructureReadFailed")));
  }
  const name = getProjectDisplayName(createLocalProjectSummary(assistant), getCurrentLocale());
  const structure = normalizeLocalWorkflowStructure(id, name, answer.structure);
  if (structure && isConversationStructureEnabled(structure)) return structure;
  throw new Error(translateDesktop("assistantConversationUnavailable"));
}

function scopeDeveloperAssistantStructure(
  result: WorkflowStructureResult,
  projectType?: WorkflowProjectType,
): WorkflowStructureResult {
  const { structure } = result;
  const tools = structure.tools && filterDeveloperAssistantTools(structure.tools, projectType);
  return { ...result, structure: { ...structure, tools } };
}
