/** The AI configurations that pay for the account's runs. */
export { SystemAiSettingsPanel } from "./system-ai-settings-panel.tsx";
