/** The languages that every text exists in. */
export const SUPPORTED_LOCALES = ["zh-CN", "en"] as const;

export type SupportedLocale = (typeof SUPPORTED_LOCALES)[number];

/** Also the language whose text is shown where the current one has none. */
export const DEFAULT_LOCALE: SupportedLocale = "zh-CN";

/** What a user chose: a language, or to follow the system. */
export type LocalePreference = "system" | SupportedLocale;

export function isSupportedLocale(value: unknown): value is SupportedLocale {
  return (SUPPORTED_LOCALES as readonly unknown[]).includes(value);
}

/** Maps any tag of a system (`zh_TW`, `en-GB`) to the language that its reader understands. */
export function resolveSupportedLocale(tag?: string | null): SupportedLocale | undefined {
  const lowerCase = tag?.toLowerCase() ?? "";
  if (lowerCase.startsWith("zh")) return "zh-CN";
  if (lowerCase.startsWith("en")) return "en";
  return undefined;
}

export function normalizeLocale(tag?: string | null): SupportedLocale {
  return resolveSupportedLocale(tag) ?? DEFAULT_LOCALE;
}

/** The first supported language of the list; without a list, the runtime's own. */
export function resolveSystemLocale(systemLanguages: readonly string[] = []): SupportedLocale {
  if (systemLanguages.length === 0) return readRuntimeLocale();
  const supported = systemLanguages.find((tag) => resolveSupportedLocale(tag));
  return normalizeLocale(supported);
}

function readRuntimeLocale(): SupportedLocale {
  try {
    return normalizeLocale(new Intl.DateTimeFormat().resolvedOptions().locale);
  } catch {
    // A runtime that was built without language data.
    return DEFAULT_LOCALE;
  }
}

export function resolveLocalePreference(
  preference: LocalePreference,
  systemLanguages?: readonly string[],
): SupportedLocale {
  return preference === "system" ? resolveSystemLocale(systemLanguages) : preference;
}

/** The user's choice in the page's storage. Whatever can't be read means "system". */
export function readStoredLocale(storageKey: string): LocalePreference {
  if (typeof window === "undefined") return "system";
  try {
    const stored = window.localStorage.getItem(storageKey);
    return isSupportedLocale(stored) ? stored : "system";
  } catch {
    return "system";
  }
}

export function persistLocale(storageKey: string, preference: LocalePreference): void {
  if (typeof window === "undefined") return;
  try {
    window.localStorage.setItem(storageKey, preference);
  } catch {
    // Storage is full or switched off: the choice still holds until the page closes.
  }
}
