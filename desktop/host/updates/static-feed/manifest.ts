/**
 * What a feed tells of its current release: `latest.yml` for Windows, `latest-mac.yml` for macOS, as packaging
 * tools write them.
 *
 *     version: 1.4.0
 *     path: Orvanta-1.4.0.exe
 *     sha512: the checksum of that package, in Base64
 *     releaseDate: "2026-12-30T12:00:00.000Z"
 */
import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import type { UpdateRelease } from "../facility.ts";

export interface FeedRelease extends UpdateRelease {
  /** Lies beside the manifest. */
  package: { url: string; fileName: string; sha512: string };
}

/** A feed that is silent for so long is none. */
const PATIENCE_MS = 30_000;

/** The checksum of 64 bytes. */
const SHA512 = /^[a-z\d+/]{86}==$/i;

export async function readFeedRelease(
  feedUrl: string,
  platform: NodeJS.Platform,
  send: HttpRequestOperation,
): Promise<FeedRelease> {
  const name = platform === "darwin" ? "latest-mac.yml" : "latest.yml";
  const { href } = new URL(name, feedUrl);
  const reply = await send(href, { signal: AbortSignal.timeout(PATIENCE_MS) });
  if (reply.status !== 200) throw new Error(describeRefusal(href, reply.status));
  const { parseDocument } = await import("yaml");
  // Every value stays a text: 1.10 is a version and no number.
  const document = parseDocument(await reply.text(), { schema: "failsafe" });
  const manifest: unknown = document.toJS();
  if (document.errors.length > 0 || !isRecord(manifest))
    throw new Error(`${name} holds no release.`);
  const fileName = readTrimmedString(manifest["path"]);
  const sha512 = readTrimmedString(manifest["sha512"]);
  if (!fileName || !sha512 || !SHA512.test(sha512)) {
    throw new Error(`${name} names no package with its checksum.`);
  }
  // It becomes the name of a file here.
  if (/[/\\:]/.test(fileName) || fileName.startsWith(".")) {
    throw new Error(`${name} names a package that doesn't lie beside it: "${fileName}".`);
  }
  return {
    version: readTrimmedString(manifest["version"]),
    name: readTrimmedString(manifest["releaseName"]),
    date: readTrimmedString(manifest["releaseDate"]),
    notes: readReleaseNotes(manifest["releaseNotes"]),
    package: { url: new URL(encodeURIComponent(fileName), feedUrl).href, fileName, sha512 },
  };
}

/** Names the file only where it is missing: another failure has another reason. */
export function describeRefusal(url: string, status: number): string {
  return status === 404 ? `${url} is missing (404).` : `${new URL(url).origin} answers ${status}.`;
}

/** One text, or a line for each version since the running one. */
function readReleaseNotes(notes: unknown): string | undefined {
  if (!Array.isArray(notes)) return readTrimmedString(notes);
  const lines = notes.filter(isRecord).map((entry) =>
    [entry["version"], entry["note"]]
      .map(readTrimmedString)
      .filter((text) => text !== undefined)
      .join(": "),
  );
  return lines.filter(Boolean).join("\n") || undefined;
}
