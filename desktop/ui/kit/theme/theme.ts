import { readStoredText, storeText } from "@orvanta/shared/browser-storage";

export type ResolvedTheme = "light" | "dark";

/** What the user chose: a theme, or that of their system. */
export type ThemePreference = "system" | ResolvedTheme;

const THEME_STORAGE_KEY = "orvanta.desktop.theme";

export function readStoredThemePreference(): ThemePreference {
  const stored = readStoredText(THEME_STORAGE_KEY);
  return stored === "light" || stored === "dark" ? stored : "system";
}

export function persistThemePreference(preference: ThemePreference): void {
  storeText(THEME_STORAGE_KEY, preference);
}

export const SYSTEM_THEME_QUERY = "(prefers-color-scheme: dark)";

export function readSystemTheme(): ResolvedTheme {
  return matchMedia(SYSTEM_THEME_QUERY).matches ? "dark" : "light";
}

export function resolveThemePreference(
  preference: ThemePreference,
  systemTheme: ResolvedTheme,
): ResolvedTheme {
  return preference === "system" ? systemTheme : preference;
}

/** Gives the page its colours. The editor and the terminal follow the resolved theme, too. */
export function applyTheme(preference: ThemePreference, systemTheme: ResolvedTheme): void {
  const { dataset } = document.documentElement;
  dataset["theme"] = resolveThemePreference(preference, systemTheme);
  dataset["themePreference"] = preference;
}
