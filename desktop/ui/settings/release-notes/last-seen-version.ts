import { normalizeReleaseVersion } from "../../model/releases/index.ts";

const DESKTOP_LAST_SEEN_RELEASE_VERSION_KEY = "orvanta.desktop:last-seen-release-version";

/** The version whose notes were shown last. */
export function readLastSeenReleaseVersion(): string | undefined {
  try {
    const stored = localStorage.getItem(DESKTOP_LAST_SEEN_RELEASE_VERSION_KEY) ?? "";
    return normalizeReleaseVersion(stored) || undefined;
  } catch {
    return undefined;
  }
}

export function markReleaseVersionSeen(version: string): void {
  try {
    localStorage.setItem(DESKTOP_LAST_SEEN_RELEASE_VERSION_KEY, normalizeReleaseVersion(version));
  } catch {
    // The notes are shown once more at the next start.
  }
}
