/** A release of a stand-in project: its archive, and what the index of the feed says of it. */
import { createHash, randomBytes } from "node:crypto";
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { packArchive } from "../archives/index.ts";

/** One folder for each stand-in project, as `WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT` wants them. */
export const BUILTIN_SOURCES = path.join(import.meta.dirname, "fixtures");

export const BUILTIN_IDS = ["conversation", "codex", "opencode", "developer-assistant"] as const;
export type BuiltinId = (typeof BUILTIN_IDS)[number];

/** Coding agents bring programs of their own, which differ from system to system. */
const NATIVE_TARGETS = ["darwin-arm64", "darwin-x64", "win32-x64"];
const TARGETS: Record<BuiltinId, string[]> = {
  conversation: ["all-all"],
  codex: NATIVE_TARGETS,
  opencode: NATIVE_TARGETS,
  "developer-assistant": ["all-all"],
};

export const FEED_FAULTS = {
  digest: "the archive has another digest than the index says",
  unsafe: "the archive holds a file that would land outside the project",
  identity: "the archive holds another project",
  index: "the index is no JSON",
};
export type FeedFault = keyof typeof FEED_FAULTS;

export interface ReleaseOptions {
  /** Default: one minor version above the newest. A version that exists is replaced. */
  version?: string;
  minDesktopVersion?: string;
  /** Default: those that the project's own package.json names. */
  dependencies?: { id: string; minVersion: string }[];
  /** Beside the project's own files, or in their place. */
  files?: Record<string, string | Uint8Array>;
  /** How much the archive weighs more, for downloads that take their time. */
  extraBytes?: number;
  /** What is wrong, for as long as this is the newest release. */
  fault?: FeedFault;
}

export interface FeedRelease {
  archive: Buffer;
  fault?: FeedFault;
  /** As the index lists it. */
  entry: {
    version: string;
    minDesktopVersion: string;
    tag: string;
    commitSha: string;
    publishedAt: string;
    dependencies: { id: string; minVersion: string }[];
    resources: { platform: string; arch: string; url: string; size: number; sha256: string }[];
  };
}

export async function createRelease(
  id: BuiltinId,
  version: string,
  options: ReleaseOptions,
): Promise<FeedRelease> {
  const { minDesktopVersion = "0.0.0", fault } = options;
  const source = path.join(BUILTIN_SOURCES, `build-in-${id}`);
  const packageJson = JSON.parse(await readFile(path.join(source, "package.json"), "utf8"));
  const archive = await packRelease(source, { ...packageJson, version }, options);
  const sha256 = fault === "digest" ? "0".repeat(64) : hash("sha256", archive);
  return {
    archive,
    fault,
    entry: {
      version,
      minDesktopVersion,
      tag: `builtin-${id}/v${version}`,
      commitSha: hash("sha1", archive),
      publishedAt: new Date().toISOString(),
      dependencies: options.dependencies ?? packageJson.orvanta.builtinRelease.dependencies,
      resources: TARGETS[id].map((target) => {
        const [platform = "", arch = ""] = target.split("-");
        const url = `${version}/${target}.tgz`;
        return { platform, arch, url, size: archive.length, sha256 };
      }),
    },
  };
}

async function packRelease(
  source: string,
  packageJson: Record<string, unknown>,
  { files = {}, extraBytes = 0, fault }: ReleaseOptions,
): Promise<Buffer> {
  if (fault === "identity") packageJson["id"] = "00000000-0000-4000-8000-000000000000";
  const contents = new Map<string, string | Uint8Array>();
  for (const name of await readdir(source)) {
    contents.set(name, await readFile(path.join(source, name)));
  }
  contents.set("package.json", JSON.stringify(packageJson, undefined, 2));
  if (extraBytes > 0) contents.set("ballast.bin", randomBytes(extraBytes));
  if (fault === "unsafe") contents.set("../escaped.txt", "It got out.");
  for (const [name, content] of Object.entries(files)) contents.set(name, content);
  return packArchive(contents);
}

function hash(algorithm: string, content: Buffer): string {
  return createHash(algorithm).update(content).digest("hex");
}
