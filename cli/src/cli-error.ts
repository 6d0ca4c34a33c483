import { i18n, type MessageKey, type MessageValues } from "@orvanta/shared/i18n";

/** An error that tells the user, in their language, what is wrong with the command line. */
export function createCliError(key: MessageKey<"cli">, values?: MessageValues): Error {
  return new Error(i18n.t(key, { ns: "cli", ...values }));
}
