/** What a release says of itself and of its archives, checked before anything is taken from it. */
import { isRecord } from "@orvanta/shared/json";
import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import type { BuiltinProjectRelease, BuiltinProjectResource } from "./types.ts";
import { isStableBuiltinVersion } from "./versions.ts";

/**
 * 1024 ** 3 is 1,073,741,824 bytes. An archive of exactly that size still passes isArchiveSize;
 * one byte more is refused.
 */
const BUILTIN_PROJECT_ARCHIVE_MAX_BYTES = 1024 ** 3;
/**
 * The anchors demand 64 hexadecimal digits and nothing around them. Capitals match too, so
 * readResource lowers them to give one hash one spelling.
 */
export const SHA256_PATTERN = /^[0-9a-f]{64}$/i;

/** Every release has exactly these archives. */
const RESOURCE_TARGETS = {
  universal: ["all-all"],
  native: ["darwin-arm64", "darwin-x64", "win32-x64"],
} satisfies Record<BuiltinProjectCatalogEntry["artifactKind"], string[]>;

/**
 * Typed as unknown[] so that includes() takes a value that has not been checked yet.
 */
const PLATFORMS: unknown[] = ["darwin", "win32", "all"];
const ARCHITECTURES: unknown[] = ["arm64", "x64", "all"];

type BuiltinProjectManifest = Pick<
  BuiltinProjectRelease,
  "id" | "version" | "minDesktopVersion" | "resources"
>;

/** Addresses of archives may be relative to the given one. */
export function validateBuiltinProjectManifest(
  value: unknown,
  expectedId: BuiltinProjectManifest["id"],
  manifestUrl?: string,
): BuiltinProjectManifest {
  // Read before the object check, so that each refusal can name the version, even one that is
  // itself invalid.
  const version = isRecord(value) ? value.version : undefined;
  const label = typeof version === "string" ? ` for version "${version}"` : "";
  // It returns never, so "return refuse(...)" fits any return type and narrows the checked value
  // for the lines after it.
  const refuse = (detail: string): never => {
    throw new Error(`Built-in project "${expectedId}" manifest${label} ${detail}.`);
  };

  if (!isRecord(value)) return refuse("must be an object");
  const { id, minDesktopVersion, resources } = value;
  if (id !== expectedId) return refuse(`has invalid id ${String(id)}`);
  if (!isStableBuiltinVersion(version)) return refuse("has invalid version");
  if (!isStableBuiltinVersion(minDesktopVersion)) return refuse("has invalid minDesktopVersion");
  if (!Array.isArray(resources) || resources.length === 0) return refuse("has invalid resources");

  // Shared by all calls of readResource for one manifest: a second archive for the same target is
  // refused, whatever its URL.
  const known = new Set<string>();
  const readResource = (resource: unknown, position: number): BuiltinProjectResource => {
    if (!isResource(resource)) return refuse(`resource is invalid at index ${position}`);
    const target = readTarget(resource);
    if (known.has(target)) return refuse(`has duplicate resource ${target}`);
    known.add(target);
    // URL.parse gives null where the constructor would throw. "a.zip" beside a manifest at
    // /x/manifest.json becomes /x/a.zip; without manifestUrl a relative address is refused.
    const url = URL.parse(resource.url, manifestUrl);
    if (!url) return refuse(`resource ${target} URL is invalid`);
    // Checked on the resolved URL, because an absolute address in the resource replaces the base,
    // scheme included.
    if (!["http:", "https:"].includes(url.protocol) || url.username || url.password) {
      return refuse(`resource ${target} URL must use HTTP(S) without embedded credentials`);
    }
    const { platform, arch, size, sha256 } = resource;
    return { platform, arch, url: url.href, size, sha256: sha256.toLowerCase() };
  };
  return {
    id: expectedId,
    version,
    minDesktopVersion,
    resources: resources.map(readResource),
  };
}

export function hasAllResourceTargets(
  artifactKind: BuiltinProjectCatalogEntry["artifactKind"],
  resources: readonly BuiltinProjectResource[],
): boolean {
  // map() makes a new array, so sorting leaves the caller's order alone. The expected lists must
  // stay sorted themselves, as the joined texts are compared.
  const targets = resources.map(readTarget).sort();
  return targets.join() === RESOURCE_TARGETS[artifactKind].join();
}

function readTarget({ platform, arch }: BuiltinProjectResource): string {
  return `${platform}-${arch}`;
}

function isResource(value: unknown): value is BuiltinProjectResource {
  if (!isRecord(value)) return false;
  const { platform, arch, url, size, sha256 } = value;
  // "all" counts only for both fields together: "all" with "x64" compares true with false and
  // fails.
  return (
    PLATFORMS.includes(platform) &&
    ARCHITECTURES.includes(arch) &&
    (platform === "all") === (arch === "all") &&
    typeof url === "string" &&
    isArchiveSize(size) &&
    typeof sha256 === "string" &&
    SHA256_PATTERN.test(sha256)
  );
}

export function isArchiveSize(value: unknown): value is number {
  return (
    Number.isSafeInteger(value) &&
    (value as number) >= 1 &&
    (value as number) <= BUILTIN_PROJECT_ARCHIVE_MAX_BYTES
  );
}
