/** Boards that live on the Orvanta Server. */
export { ServerKanbanProjectWorkspace } from "./server-kanban-project-workspace.tsx";
