import { createHash } from "node:crypto";
import { createReadStream, createWriteStream } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import type { UpdateFacility, UpdateFeed, UpdateRelease } from "../facility.ts";
import type { DownloadProgress } from "../types.ts";
import { parseDesktopVersion } from "../versions.ts";
import { describeRefusal, readFeedRelease, type FeedRelease } from "./manifest.ts";

export interface StaticFeedOptions {
  platform: NodeJS.Platform;
  /** Holds the package until it is installed, and nothing else. */
  folder: string;
  send: HttpRequestOperation;
  /** Installs a package whose checksum is right, and starts the application anew. */
  install(packageFile: string): Promise<void>;
}

const PROGRESS_INTERVAL_MS = 100;

/**
 * Updates from a folder of plain files on a web server. A package is used only while it has the checksum that
 * the feed tells: when it has arrived, and once more before it is installed.
 */
export class StaticFeed implements UpdateFacility {
  readonly #options: StaticFeedOptions;
  /** What an earlier start has left is of no use any more. */
  readonly #emptied: Promise<void>;
  #package: FeedRelease["package"] | undefined;

  constructor(options: StaticFeedOptions) {
    this.#options = options;
    this.#emptied = rm(options.folder, { recursive: true, force: true, maxRetries: 3 }).catch(
      () => {
        // The download meets the same obstacle, and tells of it.
      },
    );
  }

  async check({ url, allowsPrereleases }: UpdateFeed): Promise<UpdateRelease | undefined> {
    const { platform, send } = this.#options;
    const { package: found, ...release } = await readFeedRelease(url, platform, send);
    const isTriedOut = !!parseDesktopVersion(release.version ?? "")?.prerelease.length;
    if (isTriedOut && !allowsPrereleases) return undefined;
    this.#package = found;
    return release;
  }

  async download(onProgress: (progress: DownloadProgress) => void): Promise<void> {
    const { folder, send } = this.#options;
    const { url, fileName } = this.#package!;
    await this.#emptied;
    if (await this.#findPackage()) return;
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const reply = await send(url);
    if (reply.status !== 200 || !reply.body) throw new Error(describeRefusal(url, reply.status));
    await pipeline(
      followProgress(reply.body, Number(reply.headers.get("content-length")), onProgress),
      createWriteStream(path.join(folder, fileName)),
    );
    if (await this.#findPackage()) return;
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
    throw new Error(`${fileName} arrived damaged: it has not the checksum that the feed tells.`);
  }

  async quitAndInstall(): Promise<void> {
    const file = await this.#findPackage();
    if (!file) throw new Error("The package has changed since it was downloaded.");
    await this.#options.install(file);
  }

  /** The package, if it is here as it should be. */
  async #findPackage(): Promise<string | undefined> {
    const { fileName, sha512 } = this.#package!;
    const file = path.join(this.#options.folder, fileName);
    const hash = createHash("sha512");
    try {
      await pipeline(createReadStream(file), hash);
    } catch {
      return undefined;
    }
    return hash.digest("base64") === sha512 ? file : undefined;
  }
}

/** Tells how far a download is, not more often than anybody can see. */
async function* followProgress(
  chunks: AsyncIterable<Uint8Array>,
  total: number,
  onProgress: (progress: DownloadProgress) => void,
): AsyncGenerator<Uint8Array> {
  const startedAt = performance.now();
  let toldAt = startedAt;
  let transferred = 0;
  for await (const chunk of chunks) {
    yield chunk;
    transferred += chunk.length;
    const now = performance.now();
    if (now - toldAt < PROGRESS_INTERVAL_MS) continue;
    toldAt = now;
    const percent = (transferred / total) * 100;
    const bytesPerSecond = (transferred / (now - startedAt)) * 1000;
    onProgress({ percent, transferred, total, bytesPerSecond });
  }
}
