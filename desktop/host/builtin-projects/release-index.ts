/** The list of everything that the feed offers of one built-in project, newest first. */
import { isRecord, readFilledString } from "@orvanta/shared/json";
import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import { hasAllResourceTargets, validateBuiltinProjectManifest } from "./release-manifest.ts";
import type {
  BuiltinProjectDependency,
  BuiltinProjectId,
  BuiltinProjectRelease,
  BuiltinProjectResource,
} from "./types.ts";
import {
  compareStableBuiltinVersions,
  isDesktopVersionCompatible,
  isStableBuiltinVersion,
} from "./versions.ts";

const SCHEMA_VERSION = 2;
const COMMIT_PATTERN = /^[0-9a-f]{40}$/i;

/**
 * Once validated, releases has at least one entry and runs from newest to oldest, which the
 * selection below relies on.
 */
export interface BuiltinProjectIndex {
  schemaVersion: typeof SCHEMA_VERSION;
  id: BuiltinProjectId;
  updatedAt: string;
  releases: BuiltinProjectRelease[];
}

type Contract = Pick<BuiltinProjectCatalogEntry, "id" | "artifactKind">;

/** One wrong release refuses the whole index. Contracts are those of all built-in projects. */
export function validateBuiltinProjectIndex(
  value: unknown,
  expectedId: BuiltinProjectId,
  indexUrl: string,
  contracts: readonly Contract[],
): BuiltinProjectIndex {
  // Callers write `return refuse(...)` although it throws, because the return lets the compiler
  // narrow the checked value on the lines that follow.
  const refuse = (detail: string): never => {
    throw new Error(`Built-in project "${expectedId}" index ${detail}.`);
  };
  if (!isRecord(value)) return refuse("must be an object");
  const { schemaVersion, id, updatedAt, releases: offered } = value;
  if (schemaVersion !== SCHEMA_VERSION) return refuse("has invalid schemaVersion");
  if (id !== expectedId) return refuse(`has invalid id ${String(id)}`);
  if (!readFilledString(updatedAt)) return refuse("has invalid updatedAt");
  if (!Array.isArray(offered) || offered.length === 0) return refuse("has no releases");
  // An id without a contract is the caller's mistake and not the feed's, hence the different
  // message. readRelease counts on this check when it asserts that the contract is there.
  const contract = contracts.find((one) => one.id === expectedId);
  if (!contract) throw new Error(`Unknown built-in project "${expectedId}".`);

  const releases: BuiltinProjectRelease[] = [];
  for (const [position, release] of offered.entries()) {
    if (!isRecord(release)) return refuse(`release ${position} is invalid`);
    // The array being filled is also handed over as `newer`, so a release is compared with those
    // accepted before it; the first one sees an empty list.
    releases.push(readRelease(release, position, releases));
  }
  return { schemaVersion, id: expectedId, updatedAt: updatedAt as string, releases };

  function readRelease(
    release: Record<string, unknown>,
    position: number,
    newer: readonly BuiltinProjectRelease[],
  ): BuiltinProjectRelease {
    const { tag, commitSha, publishedAt, dependencies } = release;
    // Taken before the version is checked, so that early failures can name the release: without a
    // version string, the first becomes "#0".
    const label = typeof release.version === "string" ? release.version : `#${position}`;
    const refuseRelease = (detail: string): never => {
      throw new Error(`Built-in project "${expectedId}" release "${label}" ${detail}.`);
    };
    if (typeof tag !== "string") return refuseRelease("has invalid tag");
    if (typeof commitSha !== "string" || !COMMIT_PATTERN.test(commitSha)) {
      return refuseRelease("has invalid commitSha");
    }
    if (!readFilledString(publishedAt)) return refuseRelease("has invalid publishedAt");
    if (!Array.isArray(dependencies)) return refuseRelease("has invalid dependencies");

    // Overwrites whatever id the release itself carries with the one asked for.
    const described = { ...release, id: expectedId };
    const manifest = validateBuiltinProjectManifest(described, expectedId, indexUrl);
    const { version } = manifest;
    // Judged by the kind of artifact in the contract: a single darwin-arm64 archive is refused for
    // a project that has to offer "all".
    if (!hasAllResourceTargets(contract!.artifactKind, manifest.resources)) {
      return refuse("has an invalid resource target set");
    }
    if (tag !== `builtin-${expectedId}/v${version}`) {
      return refuseRelease("has a tag that does not match its version");
    }
    // Has to be asked separately, since equal versions compare as 0 and would pass the order check
    // below.
    if (newer.some((other) => other.version === version)) return refuseRelease("is duplicated");
    // Comparing with the last accepted release is enough, as those before it are already in order.
    // After 1.2.0, 1.10.0 compares above 0 and is refused.
    const next = newer.at(-1);
    if (next && compareStableBuiltinVersions(version, next.version) > 0) {
      return refuseRelease("is not ordered newest first");
    }
    // A fresh list for this release, without the project itself, so that depending on itself
    // counts as invalid.
    const others = contracts.map((one) => one.id).filter((one) => one !== expectedId);
    return {
      ...manifest,
      tag,
      commitSha: commitSha.toLowerCase(),
      publishedAt: publishedAt as string,
      dependencies: dependencies.map((dependency, index) => {
        const found = readDependency(dependency, others);
        if (!found) return refuseRelease(`dependency ${index} is invalid`);
        // Takes the id out once it is used, so naming it again finds nothing: with "codex" twice,
        // dependency 1 is refused.
        others.splice(others.indexOf(found.id), 1);
        return found;
      }),
    };
  }
}

/** Nothing where it names none of the given projects, or no version. */
export function readDependency(
  value: unknown,
  ids: readonly BuiltinProjectId[],
): BuiltinProjectDependency | undefined {
  if (!isRecord(value) || !isStableBuiltinVersion(value.minVersion)) return undefined;
  // Gives back the entry of the list and not the raw value, which makes the result a known id by
  // type as well. Which ids are allowed is up to the caller.
  const id = ids.find((one) => one === value.id);
  return id && { id, minVersion: value.minVersion };
}

/** The newest release that this application can run. */
export function selectCompatibleBuiltinProjectRelease(
  { releases }: BuiltinProjectIndex,
  desktopVersion: string,
): BuiltinProjectRelease | undefined {
  // The first match is the newest because validation has fixed the order. For application 2.5.0, a
  // release that needs 3.0.0 is passed over and the next one, needing 2.1.0, is taken.
  return releases.find(({ minDesktopVersion }) =>
    isDesktopVersionCompatible(desktopVersion, minDesktopVersion),
  );
}

/** The archive for this machine; none where the project doesn't run on it. */
export function selectBuiltinProjectResource(
  { resources }: BuiltinProjectRelease,
  { platform, arch }: { platform: string; arch: string },
): BuiltinProjectResource | undefined {
  // An exact match goes before "all", wherever the two stand in the list. With native archives
  // alone, linux-x64 finds neither and gets undefined.
  const own = resources.find((one) => one.platform === platform && one.arch === arch);
  return own ?? resources.find((one) => one.platform === "all");
}
