/** What the application does by itself: start at sign-in, and update. */
export { SystemSettingsPanel } from "./system-settings-panel.tsx";
