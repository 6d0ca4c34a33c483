/**
 * Stands in for the feed of built-in projects, a host of files that knows nothing of who asks: an index
 * for each project, and the archives that it names.
 *
 *     await using feed = await startBuiltinFeed();
 *     await feed.publish("conversation", { version: "2.0.0" });
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { pipeline } from "node:stream/promises";
import { setTimeout as pause } from "node:timers/promises";
import {
  BUILTIN_IDS,
  createRelease,
  FEED_FAULTS,
  type BuiltinId,
  type FeedFault,
  type FeedRelease,
  type ReleaseOptions,
} from "./release.ts";

export {
  BUILTIN_IDS,
  BUILTIN_SOURCES,
  FEED_FAULTS,
  type BuiltinId,
  type FeedFault,
  type ReleaseOptions,
} from "./release.ts";

export interface BuiltinFeedOptions extends Pick<ReleaseOptions, "extraBytes"> {
  /** Default: any free one. */
  port?: number;
  /** How fast an archive goes out. Default: as fast as it can. */
  bytesPerSecond?: number;
}

export interface BuiltinFeed extends AsyncDisposable {
  url: string;
  /** What makes it the feed of the application. */
  env: { WORKFLOW_BUILTIN_PROJECTS_URL: string };
  bytesPerSecond: number;
  /** The paths that were asked for, such as "/conversation/index.json". */
  requests: string[];
  /** What goes out in place of the feed's own answer, by path; for faults that have no name. */
  answers: Map<string, (response: ServerResponse) => void>;
  /** Answers the version. Each project has a release 1.0.0 from the start. */
  publish(id: BuiltinId, release?: ReleaseOptions): Promise<string>;
  close(): Promise<void>;
}

export async function startBuiltinFeed({
  port = 0,
  bytesPerSecond = Infinity,
  extraBytes,
}: BuiltinFeedOptions = {}): Promise<BuiltinFeed> {
  const releases = new Map<BuiltinId, FeedRelease[]>(BUILTIN_IDS.map((id) => [id, []]));

  async function publish(id: BuiltinId, options: ReleaseOptions = {}): Promise<string> {
    const others = releases.get(id)!.filter(({ entry }) => entry.version !== options.version);
    const version = options.version ?? createNextVersion(others[0]?.entry.version);
    const release = await createRelease(id, version, { extraBytes, ...options });
    releases.set(id, [...others, release].sort(compareNewestFirst));
    return version;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url!, feed.url);
    feed.requests.push(pathname);
    const chosen = feed.answers.get(pathname);
    if (chosen) return chosen(response);

    const [, project = "", name = "", file = ""] = pathname.split("/");
    const id = BUILTIN_IDS.find((known) => known === project);
    if (id && request.method === "POST") {
      const fault = (searchParams.get("fault") ?? undefined) as FeedFault | undefined;
      if (fault && !(fault in FEED_FAULTS)) return void response.writeHead(400).end();
      const version = await publish(id, { fault });
      return void response.end(`${id} ${version}\n`);
    }
    const known = (id && releases.get(id)) ?? [];
    if (id && name === "index.json") return void response.end(writeIndex(id, known));
    const release = known.find(({ entry }) =>
      entry.resources.some(({ url }) => url === `${name}/${file}`),
    );
    if (!release) return void response.writeHead(404).end();
    response.writeHead(200, { "content-length": release.archive.length });
    await pipeline(splitArchive(release.archive, feed), response).catch(() => {}); // It may be cancelled.
  }

  await Promise.all(BUILTIN_IDS.map((id) => publish(id)));
  const server = createServer((request, response) => void answer(request, response));
  server.listen(port, "127.0.0.1");
  await once(server, "listening");
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const close = async () => {
    server.close();
    server.closeAllConnections();
  };
  const feed: BuiltinFeed = {
    url,
    env: { WORKFLOW_BUILTIN_PROJECTS_URL: url },
    bytesPerSecond,
    requests: [],
    answers: new Map(),
    publish,
    close,
    [Symbol.asyncDispose]: close,
  };
  return feed;
}

function writeIndex(id: BuiltinId, releases: FeedRelease[]): string {
  if (releases[0]?.fault === "index") return "<html>";
  const updatedAt = new Date().toISOString();
  return JSON.stringify({
    schemaVersion: 2,
    id,
    updatedAt,
    releases: releases.map(({ entry }) => entry),
  });
}

const SLICE_MS = 50;

/** The speed may change while an archive is on its way. */
async function* splitArchive(
  archive: Buffer,
  speed: { bytesPerSecond: number },
): AsyncGenerator<Buffer> {
  for (let sent = 0; sent < archive.length;) {
    const isSlow = Number.isFinite(speed.bytesPerSecond);
    const size = isSlow ? Math.ceil((speed.bytesPerSecond * SLICE_MS) / 1000) : 256 * 1024;
    yield archive.subarray(sent, sent + size);
    sent += size;
    if (isSlow) await pause(SLICE_MS);
  }
}

function createNextVersion(newest: string | undefined): string {
  const [major, minor = 0] = newest?.split(".").map(Number) ?? [];
  return major === undefined ? "1.0.0" : `${major}.${minor + 1}.0`;
}

function compareNewestFirst(left: FeedRelease, right: FeedRelease): number {
  return right.entry.version.localeCompare(left.entry.version, "en", { numeric: true });
}
