/** Colours, sizes and type of the page, and which theme the user has chosen. */
export { joinClassNames } from "./class-names.ts";
export {
  applyTheme,
  persistThemePreference,
  readStoredThemePreference,
  readSystemTheme,
  resolveThemePreference,
  SYSTEM_THEME_QUERY,
  type ResolvedTheme,
  type ThemePreference,
} from "./theme.ts";
export type { Tone } from "./tone.ts";
