/** The conversations with the developer assistant about what is open. */
export { DeveloperAssistantWorkspace } from "./assistant-workspace.tsx";
