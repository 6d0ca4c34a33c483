/** The named parameter values of a board, and the panel in which they are changed. */
export { changeStoredValues, type BoardConfigurations } from "./board-configurations.ts";
export { ConfigurationDrafts } from "./configuration-drafts.ts";
export { ConfigurationPanel } from "./configuration-panel.tsx";
