/** Which of the tools that the assistant declares it may use on its target. The page lists the same as a run gets. */
import type { WorkflowProjectType } from "../project-types/index.ts";

interface DeveloperAssistantToolRegistration {
  id: string;
  /** The types of project that the tool is for; absent for a tool that every target has, a folder too. */
  projectTypes?: readonly WorkflowProjectType[];
}

/** Reads and changes the configurations of the board that the assistant works on. */
export const DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID =
  "workflow-host_host_project_configuration";

/** A tool without a row is never available. */
const DEVELOPER_ASSISTANT_TOOL_REGISTRATIONS: readonly DeveloperAssistantToolRegistration[] = [
  { id: "workflow-knowledge_knowledge_documents" },
  { id: "workflow-kv_kv_store" },
  { id: "workflow-memory_global_memory" },
  { id: DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID, projectTypes: ["kanban"] },
];

/** A folder has no project type. */
function isDeveloperAssistantToolAvailable(
  toolName: string,
  projectType?: WorkflowProjectType,
): boolean {
  const tool = DEVELOPER_ASSISTANT_TOOL_REGISTRATIONS.find(({ id }) => id === toolName);
  if (!tool?.projectTypes) return tool !== undefined;
  return projectType !== undefined && tool.projectTypes.includes(projectType);
}

/** Whether a run gets the tool: the user may have switched it off. */
export function shouldLoadDeveloperAssistantTool(
  toolName: string,
  projectType?: WorkflowProjectType,
  policy?: { enabled?: boolean },
): boolean {
  return policy?.enabled !== false && isDeveloperAssistantToolAvailable(toolName, projectType);
}

export function filterDeveloperAssistantTools<Tool extends { name: string }>(
  tools: readonly Tool[],
  projectType?: WorkflowProjectType,
): Tool[] {
  return tools.filter(({ name }) => isDeveloperAssistantToolAvailable(name, projectType));
}
