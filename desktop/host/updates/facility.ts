import type { DownloadProgress } from "./types.ts";

/** A release as a feed describes it. */
export interface UpdateRelease {
  version?: string;
  name?: string;
  date?: string;
  notes?: string;
}

export interface UpdateFeed {
  url: string;
  /** Whether versions that are still being tried out count. */
  allowsPrereleases: boolean;
}

/**
 * Finds newer builds of the application, brings them here and installs them, each only when it is asked to.
 * Whether a release is offered to the user is not its business.
 */
export interface UpdateFacility {
  /** The feed's current release for this system; nothing when it has none. */
  check(feed: UpdateFeed): Promise<UpdateRelease | undefined>;
  /** Brings the package of the release that was found last. */
  download(onProgress: (progress: DownloadProgress) => void): Promise<void>;
  /** Settles when the application is about to quit; fails when the package can't be installed. */
  quitAndInstall(): Promise<void>;
}
