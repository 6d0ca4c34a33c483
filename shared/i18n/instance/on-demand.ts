/*
 * Looks texts up synchronously and loads a table only when a text is asked for. A lookup tries the
 * current language, then the default one, and ends with the key itself; the placeholders are
 * filled last. The language is one variable for the whole process.
 */
import { createRequire } from "node:module";
import { DEFAULT_LOCALE, type SupportedLocale } from "../locale.ts";
import type { MessageCatalog, MessageNamespace, MessageTable } from "../types.ts";

/**
 * A dynamic import would make every lookup asynchronous; require also keeps a loaded table for the
 * next call.
 */
const require = createRequire(import.meta.url);

const FOLDERS: Record<SupportedLocale, string> = { "zh-CN": "zh", en: "en" };

function loadTable(locale: SupportedLocale, namespace: MessageNamespace): MessageTable {
  return require(`../resources/${FOLDERS[locale]}/${namespace}.ts`).messages;
}

/**
 * Follows "a.b" level by level through own keys only. A table or an empty text counts as not
 * found, so the caller falls back.
 */
function findText(table: MessageTable, key: string): string | undefined {
  let found: string | MessageTable | undefined = table;
  for (const level of key.split(".")) {
    if (typeof found !== "object" || !Object.hasOwn(found, level)) return undefined;
    found = found[level];
  }
  return typeof found === "string" && found !== "" ? found : undefined;
}

/** The plural form that the count asks for, where the key has one. */
function findForm(
  locale: SupportedLocale,
  namespace: MessageNamespace,
  key: string,
  count?: number,
): string | undefined {
  const table = loadTable(locale, namespace);
  // In English a count of 1 gives "_one", and 0 or 2 gives "_other".
  const form = count === undefined ? "" : `_${new Intl.PluralRules(locale).select(count)}`;
  return findText(table, key + form) ?? findText(table, key);
}

let language: SupportedLocale = DEFAULT_LOCALE;

/** Most processes never show a text, so none is loaded before it is asked for. */
export const i18n: MessageCatalog = {
  get language() {
    return language;
  },
  changeLanguage(locale) {
    language = locale;
  },
  t(key, options = {}) {
    const namespace: MessageNamespace = options.ns ?? "common";
    const text =
      findForm(language, namespace, key, options.count) ??
      findForm(DEFAULT_LOCALE, namespace, key, options.count) ??
      key;
    // With replace given, ns and count fill no placeholder unless replace holds them too.
    const values = options.replace ?? options;
    // Filled in a single pass, so braces inside a value stay as they are; a missing value leaves
    // nothing.
    return text.replace(/\{\{(\w+)\}\}/g, (_, name: string) => String(values[name] ?? ""));
  },
};
