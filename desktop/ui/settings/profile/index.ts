/** The account that is signed in, and the projects that it has here and on the server. */
export { ProfileSettingsPanel, type ProfileSettingsPanelProps } from "./profile-settings-panel.tsx";
