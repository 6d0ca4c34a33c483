/** Who is signed in to the server. */
export { LoginDialog } from "./login-dialog.tsx";
export { ProfileSettingsPanel, type ProfileSettingsPanelProps } from "./profile-settings-panel.tsx";
