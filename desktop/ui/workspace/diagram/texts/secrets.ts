/**
 * Keeps keys and passwords out of what the diagram shows. Workflows often hold them beside the settings of
 * a model, so every source and every literal text comes through here before it is cut.
 */
const MASK = "******";

const SECRET_WORD = "(?:api[-_]?key|secret|token|password|authorization)";

/** As parts of longer names, these would mask what is none. */
const WHOLE_SECRET_NAME = "(?:pwd|passphrase|credentials|auth|accessKeyId|cookie)";

const SECRET_FIELD = new RegExp(`${SECRET_WORD}|^${WHOLE_SECRET_NAME}$`, "i");

const SECRET_NAME = `(?:${SECRET_WORD}[\\w$-]{0,80}|(?<![\\w$-])${WHOLE_SECRET_NAME}(?![\\w$-]))`;

const QUOTED_TEXT = "(?<quote>[\"'`])(?:\\\\.|(?!\\k<quote>)[^\\\\])*\\k<quote>";

/** `apiKey: "…"` and `set("x-api-key", '…')` */
const QUOTED_SECRET = new RegExp(
  `(${SECRET_NAME}(?:["'\`]?\\s*[:=]|["'\`]\\s*,)\\s*)${QUOTED_TEXT}`,
  "gis",
);

/** `apiKey: getEnv("KEY") ?? "…"` and `apiKey: isTest ? "…" : "…"`, up to where the next field begins. */
const SECRET_CHOICE = new RegExp(
  `${SECRET_NAME}["'\`]?\\s*[:=](?:[^,;{}"'\`]|${QUOTED_TEXT}){0,200}`,
  "gis",
);

const CHOSEN_TEXT = new RegExp(`((?:\\?|\\|\\||:)\\s*)${QUOTED_TEXT}`, "gs");

/** `auth: ["user", "…"]` */
const SECRET_LIST = new RegExp(
  `${SECRET_NAME}["'\`]?\\s*[:=]\\s*\\[(?:[^\\]"'\`]|${QUOTED_TEXT}){0,200}`,
  "gis",
);

const LISTED_TEXT = new RegExp(`([[,]\\s*)${QUOTED_TEXT}`, "gs");

const BEARER_TOKEN = /\b(bearer\s+)[\w.~+/=-]{8,}/gi;

/** `mongodb://user:…@host` */
const ADDRESS_PASSWORD = /(:\/\/[^\s:/@"'`]*:)[^\s/@"'`]+(?=@)/g;

/** `https://host/path?key=…` */
const ADDRESS_KEY = new RegExp(
  `([?&](?:key|[\\w-]{0,80}${SECRET_WORD})=)(?!\\$\\{)[^&#\\s"'\`]+`,
  "gi",
);

/** The keys that well-known services give out, by their published prefixes, and JSON Web Tokens. */
const KNOWN_KEYS = [
  /\bsk-[\w.-]{8,}/g,
  /\bgh[pousr]_\w{8,}/g,
  /\bxox[abprs]-[A-Za-z\d-]{8,}/g,
  /(?<![\w-])[\w-]{20,}\.[\w-]{20,}\.[\w-]{10,}/g,
];

export function isProviderSecretField(name: string): boolean {
  return SECRET_FIELD.test(name);
}

/** Enough of a long text to tell two keys apart. */
export function maskSecretValue(value: unknown): string {
  if (typeof value !== "string" || value.length <= 8) return MASK;
  return `${value.slice(0, 3)}...${value.slice(-2)}`;
}

export function redactSecretSource(source: string): string {
  const redacted = source
    .replace(QUOTED_SECRET, `$1$<quote>${MASK}$<quote>`)
    .replace(SECRET_CHOICE, (choice) => choice.replace(CHOSEN_TEXT, `$1$<quote>${MASK}$<quote>`))
    .replace(SECRET_LIST, (list) => list.replace(LISTED_TEXT, `$1$<quote>${MASK}$<quote>`))
    .replace(BEARER_TOKEN, `$1${MASK}`)
    .replace(ADDRESS_PASSWORD, `$1${MASK}`)
    .replace(ADDRESS_KEY, `$1${MASK}`);
  return KNOWN_KEYS.reduce((text, key) => text.replace(key, MASK), redacted);
}

/** The source of an expression that gives a secret: also a text without a name before it is one. */
export function redactSecretExpression(source: string): string {
  const name = "secret: ";
  return redactSecretSource(name + source).slice(name.length);
}
