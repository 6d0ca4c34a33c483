/** The three kinds of project, and the texts in which messages speak of them. */
import type { MessageKey } from "@orvanta/shared/i18n";

export interface WorkflowProjectTypeDefinition {
  id: WorkflowProjectType;
  label: string;
  /** Key of the display name in the "common" messages. */
  labelKey: MessageKey<"common">;
  /** The card of a project that declares no icon of its own. */
  defaultIcon: "workflow" | "message-circle" | "boxes";
  defaultIconBackgroundColor: string;
  /** A project without an executor is never run. */
  hasExecutor: boolean;
}

export const WORKFLOW_PROJECT_TYPES = ["workflow", "conversation", "kanban"] as const;
export const WORKFLOW_EXECUTOR_PROJECT_TYPES = ["workflow", "conversation"] as const;

export type WorkflowProjectType = (typeof WORKFLOW_PROJECT_TYPES)[number];
export type ExecutorProjectType = (typeof WORKFLOW_EXECUTOR_PROJECT_TYPES)[number];

export const WORKFLOW_PROJECT_TYPE_DEFINITIONS_BY_ID: Readonly<
  Record<WorkflowProjectType, WorkflowProjectTypeDefinition>
> = {
  workflow: {
    id: "workflow",
    label: "Workflow",
    labelKey: "projectTypeWorkflow",
    defaultIcon: "workflow",
    defaultIconBackgroundColor: "#2563eb",
    hasExecutor: true,
  },
  conversation: {
    id: "conversation",
    label: "Conversation",
    labelKey: "projectTypeConversation",
    defaultIcon: "message-circle",
    defaultIconBackgroundColor: "#0f766e",
    hasExecutor: true,
  },
  kanban: {
    id: "kanban",
    label: "Kanban",
    labelKey: "projectTypeKanban",
    defaultIcon: "boxes",
    defaultIconBackgroundColor: "#b45309",
    hasExecutor: false,
  },
};

export const WORKFLOW_PROJECT_TYPE_DEFINITIONS: readonly WorkflowProjectTypeDefinition[] =
  WORKFLOW_PROJECT_TYPES.map((id) => WORKFLOW_PROJECT_TYPE_DEFINITIONS_BY_ID[id]);

export function isWorkflowProjectType(value: unknown): value is WorkflowProjectType {
  return (WORKFLOW_PROJECT_TYPES as readonly unknown[]).includes(value);
}

export function isWorkflowExecutorProjectType(value: unknown): value is ExecutorProjectType {
  return (WORKFLOW_EXECUTOR_PROJECT_TYPES as readonly unknown[]).includes(value);
}

/** A newer server may list types that nobody here knows: they go under their ids, and look like workflows. */
export function getWorkflowProjectTypeDefinition(
  id: WorkflowProjectType,
): WorkflowProjectTypeDefinition {
  const known = WORKFLOW_PROJECT_TYPE_DEFINITIONS_BY_ID;
  // A key without a text is shown as it is.
  return known[id] ?? { ...known.workflow, id, label: id, labelKey: id as never };
}

/** Ends a choice between the executor project types: the compiler sees to it that none is left. */
export function assertNeverWorkflowExecutorProjectType(projectType: never): never {
  throw new Error(`Unsupported workflow executor project type "${String(projectType)}".`);
}

/** What messages show to authors whose executor declares no usable project type. */
export const WORKFLOW_PROJECT_TYPE_MIGRATION_EXAMPLE = `workflow.defineExecutor({
  projectType: "conversation",
  conversation: {
    defaultInput: { enabled: true },
    inputQueue: { enabled: true },
  },
  // ...
})`;

export function createProjectTypeRuleMessage(reason: string): string {
  return `${reason}\n\nMigration example:\n${WORKFLOW_PROJECT_TYPE_MIGRATION_EXAMPLE}`;
}

export function formatWorkflowProjectTypeMigrationMessage(reason: string): string {
  const types = WORKFLOW_EXECUTOR_PROJECT_TYPES.map((type) => `"${type}"`).join(", ");
  return `${reason}. Declare executor projectType as one of: ${types}.`;
}
