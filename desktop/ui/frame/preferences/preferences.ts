import {
  initI18n,
  persistLocale,
  readStoredLocale,
  type LocalePreference,
} from "@orvanta/shared/i18n";
import { create } from "zustand";
import {
  applyTheme,
  persistThemePreference,
  readStoredThemePreference,
  readSystemTheme,
  resolveThemePreference,
  SYSTEM_THEME_QUERY,
  type ResolvedTheme,
  type ThemePreference,
} from "../../kit/theme/index.ts";

const DESKTOP_LOCALE_STORAGE_KEY = "orvanta.desktop.locale";

interface Preferences {
  theme: ThemePreference;
  systemTheme: ResolvedTheme;
  locale: LocalePreference;
}

export const usePreferences = create<Preferences>()(() => ({
  theme: readStoredThemePreference(),
  systemTheme: readSystemTheme(),
  locale: readStoredLocale(DESKTOP_LOCALE_STORAGE_KEY),
}));

export function useResolvedTheme(): ResolvedTheme {
  return usePreferences(({ theme, systemTheme }) => resolveThemePreference(theme, systemTheme));
}

/** Called once for each page, before it draws anything. */
export function startPreferences(): void {
  const showTheme = ({ theme, systemTheme }: Preferences) => applyTheme(theme, systemTheme);
  showTheme(usePreferences.getState());
  usePreferences.subscribe(showTheme);
  matchMedia(SYSTEM_THEME_QUERY).addEventListener("change", () => {
    usePreferences.setState({ systemTheme: readSystemTheme() });
  });
  initI18n({
    storageKey: DESKTOP_LOCALE_STORAGE_KEY,
    systemLanguages: window.orvantaDesktop?.systemLanguages,
  });
}

export function handleThemePreferenceChange(theme: ThemePreference): void {
  persistThemePreference(theme);
  usePreferences.setState({ theme });
}

export function handleLocalePreferenceChange(locale: LocalePreference): void {
  persistLocale(DESKTOP_LOCALE_STORAGE_KEY, locale);
  usePreferences.setState({ locale });
  initI18n({ preference: locale, storageKey: DESKTOP_LOCALE_STORAGE_KEY });
}
