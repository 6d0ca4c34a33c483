/*
 * Lists the themes and languages a user can pick from, in the order in which the settings show
 * them.
 */
import type { LocalePreference, MessageKey } from "@orvanta/shared/i18n";
import type { ThemePreference } from "../../kit/theme/index.ts";

export interface AppearanceChoice<Value> {
  value: Value;
  /**
   * A message key, not finished text: it is translated when rendered, so the lists needn't change
   * with the language.
   */
  label: MessageKey<"desktop">;
  detail: MessageKey<"desktop">;
}

export const THEME_OPTIONS: readonly AppearanceChoice<ThemePreference>[] = [
  { value: "system", label: "themeSystem", detail: "themeSystemDetail" },
  { value: "light", label: "themeLight", detail: "themeLightDetail" },
  { value: "dark", label: "themeDark", detail: "themeDarkDetail" },
];

export const LOCALE_OPTIONS: readonly AppearanceChoice<LocalePreference>[] = [
  { value: "system", label: "localeSystem", detail: "localeSystemDetail" },
  { value: "zh-CN", label: "localeZh", detail: "localeZhDetail" },
  { value: "en", label: "localeEn", detail: "localeEnDetail" },
];
