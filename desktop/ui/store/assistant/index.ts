/** The developer assistant: what it works on, and how it gets ready for that. */
export { readOpenTarget } from "../record/open-project.ts";
export { setAssistantTarget } from "./assistant-target.ts";
export {
  createAssistantPanelContext,
  findDeveloperAssistant,
  type DeveloperAssistantPanelContext,
} from "./panel-context.ts";
export { isAssistantTarget } from "./targets.ts";
