import type { UpdateFacility, UpdateFeed, UpdateRelease } from "./facility.ts";
import type { DownloadProgress } from "./types.ts";

/** An update facility that asks nobody: a test reads what it is asked for, and says how that ends. */
export class ScriptedUpdateFacility implements UpdateFacility {
  /** Every feed that was checked. */
  readonly feeds: UpdateFeed[] = [];
  readonly #requests: PromiseWithResolvers<UpdateRelease | undefined>[] = [];
  /** Tells how far the download is. */
  progress: (progress: DownloadProgress) => void = () => {};

  check(feed: UpdateFeed): Promise<UpdateRelease | undefined> {
    this.feeds.push(feed);
    return this.#wait();
  }

  async download(onProgress: (progress: DownloadProgress) => void): Promise<void> {
    this.progress = onProgress;
    await this.#wait();
  }

  async quitAndInstall(): Promise<void> {
    await this.#wait();
  }

  /** Ends what was asked for first, with the release that a check finds. */
  answer(release?: UpdateRelease): void {
    this.#requests.shift()!.resolve(release);
  }

  fail(error: unknown): void {
    this.#requests.shift()!.reject(error);
  }

  #wait(): Promise<UpdateRelease | undefined> {
    const request = Promise.withResolvers<UpdateRelease | undefined>();
    this.#requests.push(request);
    return request.promise;
  }
}
