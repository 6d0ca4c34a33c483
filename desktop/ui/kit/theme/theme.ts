/** The theme that the user chose: one of their own, or the system's. */
export type ThemePreference = "system" | "light" | "dark";

export const THEME_STORAGE_KEY = "orvanta.desktop.theme";

export function readStoredThemePreference(): ThemePreference {
  try {
    const stored = localStorage.getItem(THEME_STORAGE_KEY);
    return stored === "light" || stored === "dark" ? stored : "system";
  } catch {
    return "system";
  }
}

/** Sets the colours of the page and follows the system while the user has chosen nothing else. */
export function applyTheme(): void {
  const system = matchMedia("(prefers-color-scheme: dark)");
  const apply = () => {
    const preference = readStoredThemePreference();
    const isDark = preference === "system" ? system.matches : preference === "dark";
    document.documentElement.dataset["theme"] = isDark ? "dark" : "light";
  };
  apply();
  system.addEventListener("change", apply);
}
