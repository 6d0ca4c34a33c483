/** Numbers as people write them. As values they have a point before their decimals, and no other marks. */

interface NumberMarks {
  decimal: string;
  /** Between thousands. */
  group: string;
}

export function readNumberMarks(locale?: string): NumberMarks {
  const parts = new Intl.NumberFormat(locale).formatToParts(1234567.8);
  const find = (kind: string) => parts.find(({ type }) => type === kind)?.value ?? "";
  // Arabic and Persian have marks of their own, beside digits of their own, which aren't used here.
  return { decimal: find("decimal") === "," ? "," : ".", group: find("group") };
}

/** Those of the browser's language. */
const OWN_MARKS = readNumberMarks();

const CURRENCY = `(?:${Intl.supportedValuesOf("currency").join("|")}|[A-Z]{0,3}\\p{Sc}|元)?`;
const NUMBER = new RegExp(
  `^${CURRENCY}([+−–-]?)${CURRENCY}([\\d.,]+)([eE][+-]?\\d+)?${CURRENCY}$`,
  "u",
);

/**
 * What stands between thousands, and beside the number. Other blanks part one number from the next. Calculators and
 * tables also copy marks that nobody sees.
 */
const BLANKS = /(?<=\d)[\p{Zs}'’](?=\d{3})|(?<![\d.,])\s|\s(?![\d.,])|\p{Cf}/gu;

/**
 * The value that a text stands for. There are two where people write 1,5 and the text is 1.500: it may be theirs, or
 * come from a program. There is none for what is no number.
 */
export function readNumbers(text: string, { decimal, group } = OWN_MARKS): string[] {
  const [, sign, digits = "", exponent = ""] =
    NUMBER.exec(toHalfWidth(text).replace(BLANKS, "")) ?? [];
  const byPoint = readDigits(digits);
  const byComma = readDigits(digits.replace(/[.,]/g, (mark) => (mark === "." ? "," : ".")));
  const [own, other] = decimal === "," ? [byComma, byPoint] : [byPoint, byComma];
  const isClear = own !== undefined && (digits.includes(decimal) || group === ",");
  return [...new Set(isClear ? [own] : [own, other])]
    .filter((number) => number !== undefined)
    .map((number) => `${sign && sign !== "+" ? "-" : ""}${number}${exponent}`)
    .filter((number) => Number.isFinite(Number(number)));
}

/** Reads 1,234.5 and 1,00,000. */
function readDigits(text: string): string | undefined {
  const match = /^(\d*|[1-9]\d{0,2}(?:,\d{2,3})*,\d{3})(?:\.(\d*))?$/.exec(text);
  const [, whole = "", decimals = ""] = match ?? [];
  if (!whole && !decimals) return undefined;
  return `${whole.replaceAll(",", "") || "0"}${decimals && `.${decimals}`}`;
}

/** Chinese input methods also write digits that are as wide as their characters. */
function toHalfWidth(text: string): string {
  return text.replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0));
}

/** A value with the marks that its reader is used to. */
export function formatNumberValue(value: string, { decimal } = OWN_MARKS): string {
  return Number.isFinite(Number(value)) ? value.replace(".", decimal) : value;
}

/** With as many decimals as before: 2.3 comes down to 1.3. */
export function addToNumber(value: string, difference: number): string {
  const [digits = "", exponent = 0] = value.split(/e/i);
  const decimals = (digits.split(".")[1]?.length ?? 0) - Number(exponent);
  return (Number(value) + difference).toFixed(Math.min(Math.max(decimals, 0), 100));
}
