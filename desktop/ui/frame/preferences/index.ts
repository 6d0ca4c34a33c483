/** The theme and the language that the user has chosen. */
export {
  handleLocalePreferenceChange,
  handleThemePreferenceChange,
  startPreferences,
  usePreferences,
  useResolvedTheme,
} from "./preferences.ts";
