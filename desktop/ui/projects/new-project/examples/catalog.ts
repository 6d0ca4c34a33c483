import type { MessageKey } from "@orvanta/shared/i18n";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";

export interface ProjectExample {
  id: string;
  projectType: WorkflowProjectType;
  name: MessageKey<"desktop">;
  description: MessageKey<"desktop">;
  /** In `examples`. Its name stands in the files wherever that of the new project goes. */
  folder: string;
  /** In the order in which they are written. */
  paths: readonly string[];
  /** Texts of the files that follow the language of whoever makes the project. */
  translated?: Readonly<Record<string, MessageKey<"desktop">>>;
}

const EXECUTOR_PATHS = [
  "package.json",
  "interface.ts",
  "index.ts",
  "README.md",
  ".env.example",
  ".gitignore",
  ".workflowignore",
];

/** What both boards have in common. */
export const BOARD_PATHS = [
  ".workflowignore",
  "index.html",
  "board-state.js",
  "board-storage.js",
  "tests/board-state.test.mjs",
  "tests/board-storage.test.mjs",
];

/** The first one of a type is chosen until the user chooses another. */
export const PROJECT_EXAMPLES: readonly ProjectExample[] = [
  {
    id: "workflow-hello",
    projectType: "workflow",
    name: "projectExampleHelloName",
    description: "projectExampleHelloDescription",
    folder: "workflow-hello",
    paths: EXECUTOR_PATHS,
    translated: { "Full workflow": "projectExampleHelloEntrypointTitle" },
  },
  {
    id: "conversation-round-output",
    projectType: "conversation",
    name: "projectExampleRoundName",
    description: "projectExampleRoundDescription",
    folder: "conversation-round-output",
    paths: EXECUTOR_PATHS,
  },
  {
    id: "kanban-default",
    projectType: "kanban",
    name: "projectExampleKanbanDefaultName",
    description: "projectExampleKanbanDefaultDescription",
    folder: "task-board",
    paths: ["package.json", ...BOARD_PATHS, "README.md"],
  },
  {
    id: "kanban-parameters",
    projectType: "kanban",
    name: "projectExampleKanbanParamsName",
    description: "projectExampleKanbanParamsDescription",
    folder: "styled-board",
    paths: ["package.json", ...BOARD_PATHS, "kanban.json", "README.md"],
  },
];

export function listProjectExamples(projectType: WorkflowProjectType): ProjectExample[] {
  return PROJECT_EXAMPLES.filter((example) => example.projectType === projectType);
}
