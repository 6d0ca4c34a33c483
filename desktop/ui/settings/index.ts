/** The application's settings. */
export { ConnectionSettings } from "./connection-settings.tsx";
export type { SettingsSectionId } from "./sections.ts";
