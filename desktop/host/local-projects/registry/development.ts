/** Where a build that is not packaged keeps its data, apart from that of the installed application. */
import { createHash } from "node:crypto";
import path from "node:path";

const SHARED_PROFILE = "shared";

export type DevelopmentUserDataProfile = "primary" | typeof SHARED_PROFILE;

/** Reads the switch of the environment. */
export function readDevelopmentUserDataProfile(value = ""): DevelopmentUserDataProfile {
  return value.trim() === SHARED_PROFILE ? SHARED_PROFILE : "primary";
}

export function resolveDevelopmentUserDataDir(options: {
  appData: string;
  appName: string;
  profile: DevelopmentUserDataProfile;
}): string {
  const suffix = options.profile === SHARED_PROFILE ? `-dev-${SHARED_PROFILE}` : "-dev";
  return path.resolve(options.appData, `${options.appName}${suffix}`);
}

/** Tells checkouts apart, also those whose directories have the same name. */
export function createDevelopmentRegistryNamespace(checkoutRoot: string): string {
  const root = path.resolve(checkoutRoot);
  const name = path
    .basename(root)
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  const digest = createHash("sha256").update(root).digest("hex");
  return `${name || "checkout"}-${digest.slice(0, 12)}`;
}
