/*
 * Joins the settings screen to the state it changes: preferences and the resolved theme, the
 * section kept in the frame store, and the connection error kept in the start store. Values go
 * down as props, and changes come back through callbacks that update a store or navigate.
 */
import { ConnectionSettings } from "../settings/index.ts";
import { navigateBackFromSettings, openLoginDialog, useFrame } from "./navigation/index.ts";
import {
  handleLocalePreferenceChange,
  handleThemePreferenceChange,
  usePreferences,
  useResolvedTheme,
} from "./preferences/index.ts";
import { useStart } from "./start/index.ts";

/** The settings, with what they change. */
export function SettingsFrame() {
  const { theme, locale } = usePreferences();
  const resolvedTheme = useResolvedTheme();
  const section = useFrame((state) => state.settingsSection);
  const connectionError = useStart((state) => state.connectionError);
  return (
    <ConnectionSettings
      themePreference={theme}
      localePreference={locale}
      resolvedTheme={resolvedTheme}
      onThemePreferenceChange={handleThemePreferenceChange}
      onLocalePreferenceChange={handleLocalePreferenceChange}
      activeSection={section}
      onActiveSectionChange={(settingsSection) => useFrame.setState({ settingsSection })}
      initialError={connectionError}
      onConnected={() => {
        // Cleared before leaving, so that the next visit to the settings doesn't begin with an
        // error that this connection has settled.
        useStart.setState({ connectionError: undefined });
        navigateBackFromSettings();
      }}
      onBack={navigateBackFromSettings}
      onRequestLogin={openLoginDialog}
    />
  );
}
