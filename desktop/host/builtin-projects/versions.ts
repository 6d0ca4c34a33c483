/** Versions of built-in projects, and of the application as far as those ask for it. */

const STABLE_VERSION_PATTERN = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/;
const DATED_ALPHA_VERSION_PATTERN = /^([\d.]+)-\d{11}$/;

export function isStableBuiltinVersion(value: unknown): value is string {
  if (typeof value !== "string") return false;
  const parts = STABLE_VERSION_PATTERN.exec(value)?.slice(1);
  return parts !== undefined && parts.every((part) => Number.isSafeInteger(Number(part)));
}

/** Below zero when the left one is older. */
export function compareStableBuiltinVersions(left: string, right: string): number {
  const others = right.split(".").map(Number);
  const differences = left.split(".").map((part, index) => Number(part) - others[index]!);
  return differences.find((difference) => difference !== 0) ?? 0;
}

/** The stable version that an application counts as. */
function normalizeDesktopCompatibilityVersion(version: string): string {
  const stable = DATED_ALPHA_VERSION_PATTERN.exec(version)?.[1] ?? version;
  if (isStableBuiltinVersion(stable)) return stable;
  throw new Error(`Invalid Desktop version ${version}. Expected X.Y.Z or X.Y.Z-YYYYMMDDNNN.`);
}

export function isDesktopVersionCompatible(
  desktopVersion: string,
  minDesktopVersion: string,
): boolean {
  const own = normalizeDesktopCompatibilityVersion(desktopVersion);
  return compareStableBuiltinVersions(own, minDesktopVersion) >= 0;
}
