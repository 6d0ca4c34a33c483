import {
  getCurrentLocale,
  initI18n,
  isSupportedLocale,
  normalizeLocale,
  type LocalePreference,
  type SupportedLocale,
} from "@orvanta/shared/i18n";
import { readWindowsLanguages } from "@orvanta/shared/windows-languages";
import { createCliError } from "./cli-error.ts";

/** Where the runtime and the workflow programs of this process read the run's language. */
const RUNTIME_LOCALE_VARIABLE = "WORKFLOW_RUNTIME_LOCALE";

interface PreparedCliInvocation {
  /** The arguments without the locale option, otherwise unchanged. */
  argv: string[];
  locale: SupportedLocale;
}

/** Settles the language of everything that the tool prints. */
export function prepareCliInvocation(args: string[]): PreparedCliInvocation {
  // The option's own errors already speak the system's language.
  const preference = resolveSystemLocalePreference();
  initI18n({ preference });
  const { argv, locale: option } = extractLocaleOption(args);
  const requested = option ?? readEnvironmentLocale();
  if (requested !== undefined) {
    if (!isSupportedLocale(requested)) throw createCliError("invalidLocale", { value: requested });
    initI18n({ preference: requested });
  } else if (preference === "system") {
    initI18n({ systemLanguages: readWindowsLanguages() });
  }
  const locale = getCurrentLocale();
  process.env[RUNTIME_LOCALE_VARIABLE] = locale;
  return { argv, locale };
}

/** Takes `--locale` out of the arguments, wherever it stands before "--". */
export function extractLocaleOption(args: string[]): { argv: string[]; locale?: string } {
  const argv: string[] = [];
  let locale: string | undefined;
  for (let index = 0; index < args.length; index += 1) {
    const argument = args[index]!;
    if (argument === "--") return { argv: [...argv, ...args.slice(index)], locale };
    if (argument !== "--locale" && !argument.startsWith("--locale=")) {
      argv.push(argument);
      continue;
    }
    if (locale !== undefined) throw createCliError("duplicateLocale");
    const value = argument === "--locale" ? args[++index] : argument.slice("--locale=".length);
    if (!value?.trim()) throw createCliError("missingOptionValue", { name: "--locale" });
    locale = value;
  }
  return { argv, locale };
}

export function readEnvironmentLocale(): string | undefined {
  return process.env["ORVANTA_LOCALE"]?.trim() || undefined;
}

/** `LC_ALL` hides `LANG` as soon as it is present, even when it is empty. */
export function resolveSystemLocalePreference(): LocalePreference {
  const tag = process.env["LC_ALL"] ?? process.env["LANG"];
  return tag?.trim() ? normalizeLocale(tag) : "system";
}
