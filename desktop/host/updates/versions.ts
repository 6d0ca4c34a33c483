/** The order of the application's versions, which may have fewer or more than three numbers. */

interface DesktopVersion {
  numbers: number[];
  /** The identifiers behind the hyphen; none for a finished version. */
  prerelease: string[];
}

/** None for a text that is no version. What stands behind a "+" tells nothing of the order. */
export function parseDesktopVersion(text: string): DesktopVersion | undefined {
  const [version = ""] = normalizeDesktopVersion(text).split("+");
  const [core = "", ...rest] = version.split("-");
  const numbers = core.split(".").map((piece) => (/^\d+$/.test(piece) ? Number(piece) : NaN));
  if (!numbers.every(Number.isSafeInteger)) return undefined;
  return { numbers, prerelease: rest.join("-").split(".").filter(Boolean) };
}

/** Without the "v" that stands before many. */
export function normalizeDesktopVersion(text: string): string {
  return text.trim().replace(/^v/i, "");
}

/** Negative when the first is older, positive when it is newer. */
export function compareDesktopVersions(first: string, second: string): number {
  const a = parseDesktopVersion(first);
  const b = parseDesktopVersion(second);
  if (!a || !b) return compareTexts(first, second);
  for (let place = 0; place < Math.max(a.numbers.length, b.numbers.length); place += 1) {
    const difference = (a.numbers[place] ?? 0) - (b.numbers[place] ?? 0);
    if (difference !== 0) return difference;
  }
  return comparePrereleases(a.prerelease, b.prerelease);
}

export function isNewerDesktopVersion(version: string, than: string): boolean {
  return compareDesktopVersions(version, than) > 0;
}

function comparePrereleases(a: string[], b: string[]): number {
  // Whatever was tried out before a version is older than the version.
  if (a.length === 0 || b.length === 0) return b.length - a.length;
  for (const [place, identifier] of a.entries()) {
    const other = b[place];
    if (other === undefined) return 1;
    const difference = compareIdentifiers(identifier, other);
    if (difference !== 0) return difference;
  }
  return a.length - b.length;
}

function compareIdentifiers(a: string, b: string): number {
  const [isNumber, isOtherNumber] = [a, b].map((identifier) => /^\d+$/.test(identifier));
  if (isNumber && isOtherNumber) return Number(a) - Number(b);
  if (isNumber !== isOtherNumber) return isNumber ? -1 : 1;
  return compareTexts(a, b);
}

function compareTexts(a: string, b: string): number {
  return a.localeCompare(b, "en", { numeric: true, sensitivity: "base" });
}
