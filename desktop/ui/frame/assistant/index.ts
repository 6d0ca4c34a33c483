/** The developer assistant beside what it works on. */
export { DeveloperAssistantPanel } from "./assistant-panel.tsx";
export { followDeveloperAssistant } from "./follow-assistant.ts";
export { launchDeveloperAssistant, openDeveloperAssistant } from "./open-assistant.ts";
export { useAssistantActivity } from "./use-assistant-activity.ts";
