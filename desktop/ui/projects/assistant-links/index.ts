/** Which other projects and folders the developer assistant may change together with a project. */
export { DeveloperAssistantLinksDialog } from "./links-dialog-button.tsx";
