/** Theme and language. */
export { ThemeSettingsPanel, type ThemeSettingsPanelProps } from "./theme-settings-panel.tsx";
