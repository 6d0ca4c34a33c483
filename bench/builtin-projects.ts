/*
 * Measures what installing built-in projects costs the host, and how much installed ones delay the
 * window's first answer. A test feed offers a project of 20,000 small files and a download of 1
 * GiB; a child process does the install and prints its cost as JSON. The feed has to hold a
 * project's answers before its install starts. The delay is a ratio between two user data folders,
 * one with the projects and one without, opened in turns.
 */
import { execFile } from "node:child_process";
import { createHash, randomBytes } from "node:crypto";
import path from "node:path";
import { Readable } from "node:stream";
import { promisify } from "node:util";
import { BUILTIN_IDS, startBuiltinFeed, type BuiltinFeed } from "@orvanta/testing/builtin-projects";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import type { InstallCost } from "./fixtures/install-builtin.ts";
import { buildPage } from "../scripts/build-page.ts";
import { middle, type Measurement } from "./measurement.ts";
import { openApplication } from "./window.ts";

const FILES = 20_000;
const ARCHIVE_MB = 1024;
const START_TRIES = 7;
const INSTALL = path.join(import.meta.dirname, "fixtures/install-builtin.ts");

/** What an install takes, and what the page notices of it: the host has to answer meanwhile. */
export async function measureBuiltinProjects(): Promise<Measurement[]> {
  await using feed = await startBuiltinFeed();
  // Spreads the files over 200 packages of 100 each: file 201 lands in package-1.
  const files = Array.from({ length: FILES }, (_, index) => [
    `node_modules/package-${index % 200}/file-${index}.js`,
    `export const value = ${index};\n`.repeat(20),
  ]);
  await feed.publish("opencode", { files: Object.fromEntries(files) });
  offerLargeArchive(feed);
  const unpacked = await withTemporaryFolder((folder) => install(feed, "opencode", folder));
  // The download below gets no such check: its random bytes can't be unpacked, so an error is to
  // be expected there.
  if (unpacked.error) throw new Error(unpacked.error);
  const downloaded = await withTemporaryFolder((folder) => install(feed, "conversation", folder));
  const count = FILES.toLocaleString("en");
  return [
    {
      what: `built-in project of ${count} files installed`,
      value: unpacked.installed / 1000,
      unit: "s",
      atMost: 10,
    },
    {
      what: "… longest pause of the host meanwhile",
      value: unpacked.longestPause,
      unit: "ms",
      atMost: 50,
    },
    {
      what: "download of 1 GiB",
      value: (ARCHIVE_MB * 1000) / downloaded.downloaded,
      unit: "MB per second",
    },
    {
      what: "… growth of the host's memory",
      value: downloaded.memoryGrowth,
      unit: "MB",
      atMost: 150,
    },
    {
      what: "… longest pause of the host meanwhile",
      value: downloaded.longestPause,
      unit: "ms",
      atMost: 50,
    },
  ];
}

/** Bytes that are no archive: only their way here is measured. */
function offerLargeArchive(feed: BuiltinFeed): void {
  // One block of 1 MiB is repeated 1,024 times by reference, so that this process doesn't hold a
  // whole GiB.
  const part = randomBytes(1024 ** 2);
  const parts = () => Array.from({ length: ARCHIVE_MB }, () => part);
  const hash = createHash("sha256");
  // Hashes the same sequence that is served below, so that size and checksum in the index fit the
  // download.
  for (const one of parts()) hash.update(one);
  const archive = {
    platform: "all",
    arch: "all",
    url: "large.tgz",
    size: ARCHIVE_MB * part.length,
    sha256: hash.digest("hex"),
  };
  const release = {
    version: "2.0.0",
    minDesktopVersion: "1.0.0",
    tag: "builtin-conversation/v2.0.0",
    commitSha: "0".repeat(40),
    publishedAt: "today",
    dependencies: [],
    resources: [archive],
  };
  const index = { schemaVersion: 2, id: "conversation", updatedAt: "today", releases: [release] };
  feed.answers.set("/conversation/index.json", (response) => response.end(JSON.stringify(index)));
  // Makes a new stream for a request, as a stream can be read through just once; pipe holds back
  // when the reader is slower.
  feed.answers.set("/conversation/large.tgz", (response) => Readable.from(parts()).pipe(response));
}

/** The window doesn't wait for the feed, and hardly for what is installed. */
export async function measureBuiltinProjectsAtStart(): Promise<Measurement[]> {
  await buildPage();
  await using feed = await startBuiltinFeed();
  return withTemporaryFolder(async (folder) => {
    const without = path.join(folder, "without");
    const installed = path.join(folder, "installed");
    // Both folders are opened once without timing, so that what a first start sets up is not
    // counted in the rounds.
    await openApplication(without);
    await openApplication(installed);
    for (const id of BUILTIN_IDS) await install(feed, id, installed);
    const painted: Record<string, number[]> = { [without]: [], [installed]: [] };
    // In turns: whatever else the machine does meanwhile holds up both.
    for (let round = 0; round < START_TRIES; round += 1) {
      for (const [data, times] of Object.entries(painted)) {
        times.push((await openApplication(data, { env: feed.env }))["answered"]!);
      }
    }
    // Times of 440 ms with the projects and 400 ms without give 1.1, which is the limit.
    const value = middle(painted[installed]!) / middle(painted[without]!);
    return [
      {
        what: "first answer to the page with all built-in projects, against none",
        value,
        unit: "×",
        atMost: 1.1,
      },
    ];
  });
}

/**
 * Runs in a process of its own, whose standard output must be the JSON alone. A failed exit
 * rejects; an error reported within the JSON is left to the caller.
 */
async function install(feed: BuiltinFeed, id: string, userData: string): Promise<InstallCost> {
  const env = { ...process.env, ...feed.env };
  const { stdout } = await promisify(execFile)(process.execPath, [INSTALL, userData, id], { env });
  return JSON.parse(stdout) as InstallCost;
}
