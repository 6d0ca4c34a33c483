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
  document.addEventListener("copy", copyInLight);
  initI18n({
    storageKey: DESKTOP_LOCALE_STORAGE_KEY,
    systemLanguages: window.orvantaDesktop?.systemLanguages,
  });
}

/**
 * Letters and mails are white, and the browser copies colours with a text. The next frame shows it as it was. Only
 * what holds the selection changes, and the list or table that is copied with it: for a long page, that would take
 * half a second.
 */
function copyInLight(): void {
  const selection = getSelection();
  if (!selection || selection.rangeCount === 0) return;
  const { commonAncestorContainer: node } = selection.getRangeAt(0);
  const holder = node instanceof Element ? node : node.parentElement;
  const element = holder?.closest("ul, ol, table") ?? holder;
  element?.toggleAttribute("data-copied", true);
  requestAnimationFrame(() => element?.removeAttribute("data-copied"));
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
