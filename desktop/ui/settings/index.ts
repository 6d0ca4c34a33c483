/** The application's settings. */
export { ConnectionSettings } from "./connection-settings.tsx";
export { loadSettingsSections, type SettingsSectionId } from "./sections.ts";
