/**
 * How every process speaks English and Chinese. Importing this loads no text: the host only hands
 * descriptors on, and a run rarely shows a message. What only the page needs is in `i18n/page`.
 */
import { i18n } from "#i18n";
import { readErrorMessage, readOrvantaI18nDescriptor } from "./descriptors.ts";
import {
  normalizeLocale,
  readStoredLocale,
  resolveLocalePreference,
  resolveSystemLocale,
  type LocalePreference,
  type SupportedLocale,
} from "./locale.ts";
import type {
  MessageKey,
  MessageNamespace,
  MessageValues,
  OrvantaI18nDescriptor,
} from "./types.ts";

export { i18n };
export * from "./descriptors.ts";
export * from "./locale.ts";
export type {
  MessageKey,
  MessageKeyIn,
  MessageNamespace,
  MessageValues,
  OrvantaI18nDescriptor,
} from "./types.ts";

let systemLanguages: readonly string[] | undefined;
let activeStorageKey: string | undefined;
let followsSystem = false;

export interface I18nOptions {
  preference?: LocalePreference;
  /** Where the page stores the user's preference; read when none is passed. */
  storageKey?: string;
  /** The languages of the operating system, the preferred one first; kept for later calls. */
  systemLanguages?: readonly string[];
}

/** Chooses the language of this process, at the start and whenever the user's preference changes. */
export function initI18n(options: I18nOptions = {}): SupportedLocale {
  systemLanguages = options.systemLanguages ?? systemLanguages;
  activeStorageKey = options.storageKey;
  const preference =
    options.preference ?? (activeStorageKey ? readStoredLocale(activeStorageKey) : "system");
  const locale = resolveLocalePreference(preference, systemLanguages);
  i18n.changeLanguage(locale);
  if (typeof window !== "undefined" && !followsSystem) {
    window.addEventListener("languagechange", handleSystemLanguageChange);
    followsSystem = true;
  }
  return locale;
}

export function handleSystemLanguageChange(): void {
  if (activeStorageKey && readStoredLocale(activeStorageKey) === "system") {
    i18n.changeLanguage(resolveSystemLocale(systemLanguages));
  }
}

export function getCurrentLocale(): SupportedLocale {
  return normalizeLocale(i18n.language);
}

/** A text of the application's window, for code that is no component. */
export function translateDesktop(key: MessageKey<"desktop">, values?: MessageValues): string {
  return i18n.t(key, { ns: "desktop", ...values });
}

/** For keys that are only known at run time; code that knows its key uses `i18n.t`, which checks it. */
export function translateDynamicKey(
  key: string,
  namespace: MessageNamespace = "common",
  values: MessageValues = {},
): string {
  // The values go in apart: one from outside that is called like an option must not act as one.
  const { count } = values;
  return i18n.t(key as never, {
    ns: namespace,
    count: typeof count === "number" ? count : undefined,
    replace: values,
  });
}

export function translateDynamicKeyWithFallback(
  key: string,
  namespace: MessageNamespace,
  fallback: string,
  values?: MessageValues,
): string {
  const text = translateDynamicKey(key, namespace, values);
  return text === key ? fallback : text;
}

export function translateOrvantaI18nDescriptor(
  descriptor: OrvantaI18nDescriptor | undefined,
  fallback: string,
): string {
  if (!descriptor) return fallback;
  const { key, namespace, values } = descriptor;
  return translateDynamicKeyWithFallback(key, namespace, fallback, values);
}

/** The text to show for any failure, in the current language where it carries a descriptor. */
export function translateOrvantaError(
  value: unknown,
  fallback = "Unexpected workflow error.",
): string {
  return translateOrvantaI18nDescriptor(
    readOrvantaI18nDescriptor(value),
    readErrorMessage(value) ?? fallback,
  );
}
