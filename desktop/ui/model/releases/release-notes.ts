/** What is new in a version, in the language of the reader. */
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { normalizeReleaseVersion } from "./release-docs.ts";

/** The kinds of changes, which a reader of the application's own notes need not be told. */
const SECTION_HEADING =
  /^#{1,6}\s+(add|added|changed|fixed|security|breaking|新增|变更|修复|安全|破坏性变更)\s*$/i;

/** English readers get the other text where there is none in English. */
export function selectDesktopReleaseNotes(
  localized: DesktopUpdateState["releaseNotesByLocale"],
  fallback: string | undefined,
  locale: string,
): string | undefined {
  const text = localized?.[/^en/i.test(locale) ? "en" : "zh-CN"];
  return text?.trim() || fallback?.trim() || undefined;
}

export function stripReleaseNotesSectionHeadings(body: string): string {
  return body
    .split(/\r?\n/)
    .filter((line) => !SECTION_HEADING.test(line.trim()))
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

interface InstalledReleaseNotes {
  version: string;
  /** Markdown. */
  body: string;
}

/** The notes of the running version; none where they were seen already. */
export function resolveInstalledDesktopReleaseNotes(
  state: DesktopUpdateState,
  lastSeenVersion: string | undefined,
  locale = "zh-CN",
): InstalledReleaseNotes | undefined {
  const { currentVersion, currentReleaseNotes, currentReleaseNotesByLocale } = state;
  const version = normalizeReleaseVersion(currentVersion);
  const body = selectDesktopReleaseNotes(currentReleaseNotesByLocale, currentReleaseNotes, locale);
  const isSeen = version === normalizeReleaseVersion(lastSeenVersion ?? "");
  return version && body && !isSeen ? { version, body } : undefined;
}
