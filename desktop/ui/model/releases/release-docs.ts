/** The site that tells what each release brought; a build that has one names its host, without a scheme. */
const DOCUMENTATION_HOST = "";

/** What is released by itself, with its page. */
const PAGES = { desktop: "desktop", orvanta: "core" };

/** Where the notes of a release stand; nothing in a build that knows no documentation. */
export function buildReleaseDocsUrl(
  unit: keyof typeof PAGES,
  version: string,
  locale = "zh-CN",
  host = DOCUMENTATION_HOST,
): string | undefined {
  if (!host) return undefined;
  const language = /^en/i.test(locale) ? "/en" : "";
  const anchor = `${unit}-v${normalizeReleaseVersion(version)}`
    .replace(/[^a-z\d]+/gi, "-")
    .replace(/-$/, "")
    .toLowerCase();
  return `https://${host}${language}/guides/releases/${PAGES[unit]}#${anchor}`;
}

export function buildDesktopReleaseDocsUrl(version: string, locale?: string): string | undefined {
  return buildReleaseDocsUrl("desktop", version, locale);
}

export function buildOrvantaCoreReleaseDocsUrl(
  version: string,
  locale?: string,
): string | undefined {
  return buildReleaseDocsUrl("orvanta", version, locale);
}

export function normalizeReleaseVersion(version: string): string {
  return version.trim().replace(/^v/i, "");
}
