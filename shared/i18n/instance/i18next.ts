import { createInstance } from "i18next";
import { DEFAULT_LOCALE } from "../locale.ts";
import type { enResources } from "../resources/en/index.ts";
import { resources } from "../resources/index.ts";

/** A component that asks for a key that no catalog has does not compile. */
declare module "i18next" {
  interface CustomTypeOptions {
    defaultNS: "common";
    nsSeparator: false;
    resources: typeof enResources;
  }
}

/**
 * The page's catalog: complete from the start, so that the first screen finds its texts. Components
 * reach it through an `I18nextProvider` around the page.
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

/** Screen readers and the browser's fonts go by the language that the page names. */
export function setHtmlLang(locale: string): void {
  if (typeof document !== "undefined") document.documentElement.lang = locale;
}

i18n.on("languageChanged", setHtmlLang);
