/**
 * What is new in a version: the running one's notes ship with the application, in its changelogs; those of a
 * version that the feed offers lie in the feed.
 */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { describeError } from "@orvanta/shared/errors";
import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import type { LocalizedReleaseNotes } from "./types.ts";
import { normalizeDesktopVersion } from "./versions.ts";

/** `## 1.4.0`, also as `## [v1.4.0] - 2026-12-30`. */
const DESKTOP_VERSION_HEADING =
  /^##\s+\[?v?(\d+\.\d+\.\d+(?:-[a-z\d.-]+)?(?:\+[a-z\d.-]+)?)\]?(?:\s+-\s+.*)?\s*$/i;

/** Notes that nobody waits for longer: an update is offered without them. */
const PATIENCE_MS = 10_000;

function resolveDesktopChangelogPath(
  appPath: string,
  locale: keyof LocalizedReleaseNotes = "zh-CN",
): string {
  return path.join(appPath, locale === "en" ? "CHANGELOG.en.md" : "CHANGELOG.md");
}

/** Each language stands for itself: one may be there without the other. */
export async function loadCurrentDesktopReleaseNotesByLocale(
  version: string,
  appPath: string,
): Promise<LocalizedReleaseNotes> {
  const load = (locale: keyof LocalizedReleaseNotes) =>
    loadCurrentDesktopReleaseNotes(version, resolveDesktopChangelogPath(appPath, locale));
  const [chinese, english] = await Promise.all([load("zh-CN"), load("en")]);
  return { "zh-CN": chinese, en: english };
}

async function loadCurrentDesktopReleaseNotes(
  version: string,
  file: string,
): Promise<string | undefined> {
  try {
    const notes = extractCurrentDesktopReleaseNotes(await readFile(file, "utf8"), version);
    if (notes) return notes;
    const name = normalizeDesktopVersion(version);
    console.warn(`Orvanta Desktop v${name} has no matching CHANGELOG.md entry.`);
  } catch (error) {
    const detail = describeError(error);
    console.warn(`Unable to read Orvanta Desktop release notes from ${file}: ${detail}`);
  }
  return undefined;
}

/** What stands under the version's heading, up to the heading of another version. */
export function extractCurrentDesktopReleaseNotes(
  changelog: string,
  version: string,
): string | undefined {
  const wanted = normalizeDesktopVersion(version);
  if (!wanted) return undefined;
  const lines = changelog.split(/\r\n?|\n/);
  const versions = lines.map((line) => DESKTOP_VERSION_HEADING.exec(line)?.[1]);
  const start = versions.indexOf(wanted) + 1;
  if (start === 0) return undefined;
  const end = versions.findIndex((found, place) => place >= start && found !== undefined);
  const notes = lines.slice(start, end < 0 ? undefined : end).join("\n");
  return notes.trim() || undefined;
}

/** Nothing unless the feed tells of exactly this version, in both languages. */
export async function fetchDesktopLocalizedReleaseNotes(
  feedUrl: string,
  version: string,
  send: HttpRequestOperation,
): Promise<Required<LocalizedReleaseNotes> | undefined> {
  try {
    const address = new URL("release.json", feedUrl.replace(/\/?$/, "/")).href;
    const reply = await send(address, { signal: AbortSignal.timeout(PATIENCE_MS) });
    if (reply.status < 200 || reply.status > 299) return undefined;
    const release: unknown = JSON.parse(await reply.text());
    if (!isRecord(release) || release["unit"] !== "desktop" || release["version"] !== version) {
      return undefined;
    }
    const notes = release["releaseNotes"];
    const texts = isRecord(notes) ? notes["localizations"] : undefined;
    const chinese = isRecord(texts) && readMarkdown(texts["zh-CN"]);
    const english = isRecord(texts) && readMarkdown(texts["en"]);
    return chinese && english ? { "zh-CN": chinese, en: english } : undefined;
  } catch {
    // The notes that stand in the feed's manifest are shown then.
    return undefined;
  }
}

function readMarkdown(entry: unknown): string | undefined {
  return isRecord(entry) && entry["format"] === "markdown"
    ? readTrimmedString(entry["body"])
    : undefined;
}
