/** The documents of a project: what is loaded of them, what the user changes, and where they lie. */
export { KnowledgeBase } from "./knowledge-base.ts";
export {
  createProjectKnowledgeRepository,
  type DocumentDraft,
  type ProjectKnowledgeRepository,
} from "./knowledge-repository.ts";
export { hasUnsavedDraft } from "./knowledge-state.ts";
