/** The documents that a project's runs read, to be looked at, searched and written. */
export { ProjectKnowledgeWorkspace } from "./project-knowledge-workspace.tsx";
