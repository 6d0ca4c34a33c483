import { createInstance } from "i18next";
import { DEFAULT_LOCALE } from "../locale.ts";
import { loadLateResources, resources } from "../resources/index.ts";
import type { EnglishMessages } from "../types.ts";

/** A component that asks for a key that no catalog has does not compile. */
declare module "i18next" {
  interface CustomTypeOptions {
    defaultNS: "common";
    nsSeparator: false;
    resources: EnglishMessages;
  }
}

/**
 * The page's catalog: it has from the start what any screen shows. Components reach it through an
 * `I18nextProvider` around the page.
 */
export const i18n = createInstance();

void i18n.init({
  lng: DEFAULT_LOCALE,
  fallbackLng: DEFAULT_LOCALE,
  defaultNS: "common",
  resources,
  initAsync: false,
  nsSeparator: false,
  returnEmptyString: false,
  returnedObjectHandler: (key: string) => key,
  // A descriptor loses its undefined values on the way to the page.
  missingInterpolationHandler: () => "",
  interpolation: { escapeValue: false },
});

/** Adds the texts that no screen shows. */
export async function loadLateTexts(): Promise<void> {
  const { lateResources } = await loadLateResources();
  for (const [locale, tables] of Object.entries(lateResources)) {
    for (const [namespace, table] of Object.entries(tables)) {
      i18n.addResourceBundle(locale, namespace, table);
    }
  }
}

/** Screen readers and the browser's fonts go by the language that the page names. */
export function setHtmlLang(locale: string): void {
  if (typeof document !== "undefined") document.documentElement.lang = locale;
}

i18n.on("languageChanged", setHtmlLang);
