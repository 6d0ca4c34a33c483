/**
 * Keeps keys and passwords out of what the diagram shows. Workflows often hold them beside the settings of
 * a model, so every source and every literal text comes through here before it is cut.
 */
export const MASK = "******";

const SECRET_NAME = "(?:api[-_]?key|secret|token|password|authorization)";

const SECRET_FIELD = new RegExp(SECRET_NAME, "i");

/** `apiKey: "…"`, `set("x-api-key", '…')`, and the fallback in `API_KEY = process.env.KEY ?? "…"`. */
const QUOTED_SECRET = new RegExp(
  `(${SECRET_NAME}[\\w$-]{0,80}(?:["'\`]?\\s*[:=]|["'\`]\\s*,)\\s*(?:[\\w$.?!]+\\s*(?:\\?\\?|\\|\\|)\\s*)?)(["'\`])(?:\\\\.|(?!\\2)[^\\\\])*\\2`,
  "gis",
);

const BEARER_TOKEN = /\b(bearer\s+)[\w.~+/=-]{8,}/gi;

/** `mongodb://user:…@host` */
const ADDRESS_PASSWORD = /(:\/\/[^\s:/@"'`]*:)[^\s/@"'`]+(?=@)/g;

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
    .replace(QUOTED_SECRET, `$1$2${MASK}$2`)
    .replace(BEARER_TOKEN, `$1${MASK}`)
    .replace(ADDRESS_PASSWORD, `$1${MASK}`);
  return KNOWN_KEYS.reduce((text, key) => text.replace(key, MASK), redacted);
}

/** The source of an expression that gives a secret: also a text without a name before it is one. */
export function redactSecretExpression(source: string): string {
  const name = "secret: ";
  return redactSecretSource(name + source).slice(name.length);
}
