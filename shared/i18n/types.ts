import type { SupportedLocale } from "./locale.ts";
import type { resources } from "./resources/index.ts";
import type { lateResources } from "./resources/late.ts";

export type EnglishMessages = typeof resources.en & typeof lateResources.en;

export type MessageNamespace = keyof EnglishMessages;

/** The texts of one namespace; texts of one family stand in a record of their own. */
export interface MessageTable {
  [key: string]: string | MessageTable;
}

/** A table with exactly the keys of another: how a translation is bound to the English texts. */
export type SameKeys<Table> = {
  [Key in keyof Table]: Table[Key] extends string ? string : SameKeys<Table[Key]>;
};

type KeyPath<Table> = {
  [Key in keyof Table & string]: Table[Key] extends string
    ? Key | PluralFamily<Key>
    : `${Key}.${KeyPath<Table[Key]>}`;
}[keyof Table & string];

/** `fileCount_one` and `fileCount_other` are asked for as `fileCount`, with a `count`. */
type PluralFamily<Key> = Key extends `${infer Family}_other` ? Family : never;

/** The keys of a namespace, the levels joined by dots: `schedule.validation.cronInvalid`. */
export type MessageKey<Namespace extends MessageNamespace = "common"> = KeyPath<
  EnglishMessages[Namespace]
>;

/** The keys of one family, for code that computes them: `MessageKeyIn<"schedule">`. */
export type MessageKeyIn<Family extends string, Namespace extends MessageNamespace = "common"> =
  Extract<MessageKey<Namespace>, `${Family}.${string}`> extends `${Family}.${infer Key}`
    ? Key
    : never;

export type MessageValues = Record<string, unknown>;

/**
 * Names a text instead of holding it, so that whoever shows an error or a record does so in their
 * own language. It travels in a field `orvantaI18n`, beside an English message that says the same.
 *
 * One that arrives from outside may name a key that only a newer catalog has: the message beside it
 * is shown then.
 */
export type OrvantaI18nDescriptor = {
  [Namespace in MessageNamespace]: {
    namespace: Namespace;
    key: MessageKey<Namespace>;
    values?: MessageValues;
  };
}[MessageNamespace];

/**
 * What looks the texts up. The page's is i18next, which its components are made for; a Node process
 * has a small lookup of its own that reads a table when its first text is asked for.
 */
export interface MessageCatalog {
  readonly language: string;
  changeLanguage(locale: SupportedLocale): unknown;
  /**
   * The text in the current language, else in Chinese, else the key itself. The options name the
   * namespace (`common` when absent) and fill the text's placeholders, unless `replace` does; a
   * `count` chooses the plural form.
   */
  t<Namespace extends MessageNamespace = "common">(
    key: MessageKey<Namespace>,
    options?: { ns?: Namespace; count?: number; replace?: MessageValues } & MessageValues,
  ): string;
}
