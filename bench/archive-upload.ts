/*
 * Uploads archives of 100 MB and 500 MB with the command line, one child process per try, and
 * compares the peak memory that the process reports on standard error. The limit for the larger
 * archive is derived from the median of the smaller one. All tries share one server, one folder
 * and one archive path, so they have to run one after the other.
 */
import { execFile } from "node:child_process";
import { truncate, writeFile } from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { startServer } from "@orvanta/testing/server";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 3;
const COMMAND = path.resolve(import.meta.dirname, "../cli/bin/orvanta.js");
const PEAK_MEMORY = path.join(import.meta.dirname, "fixtures/peak-memory.ts");
const BOARD = { name: "board", orvanta: { projectType: "kanban" } };

/** What the upload of an archive takes in memory must not depend on its size. */
export async function measureArchiveUpload(): Promise<Measurement[]> {
  await using server = await startServer();
  return await withTemporaryFolder(async (folder) => {
    const archive = path.join(folder, "archive.tgz");
    const upload = async (megabytes: number) => {
      await writeFile(archive, "");
      // Lengthens the emptied file with zero bytes: 100 gives 104,857,600 bytes without a buffer
      // of that size here.
      await truncate(archive, megabytes * 1024 * 1024);
      const options = ["--path", folder, "--file", archive, "--create", "--no-wait"];
      const args = ["--import", PEAK_MEMORY, COMMAND, "workspace", "upload", "board", ...options];
      const env = { ...process.env, ...server.env };
      const { stderr } = await promisify(execFile)(process.execPath, args, { env });
      // Standard error must hold the number alone: a warning beside it would make this NaN.
      return Number(stderr);
    };
    await writeFile(path.join(folder, "package.json"), JSON.stringify(BOARD));
    const base = await median(TRIES, () => upload(100));
    const large = await median(TRIES, () => upload(500));
    return [
      { what: "upload of a 100 MB archive: peak memory", value: base, unit: "MB" },
      {
        what: "upload of a 500 MB archive: peak memory",
        value: large,
        unit: "MB",
        atMost: Math.ceil(base * 1.25),
      },
    ];
  });
}
