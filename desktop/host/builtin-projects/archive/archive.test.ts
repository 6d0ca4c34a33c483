/*
 * Feeds hand-made tar archives to the validator and the unpacker. createArchive writes the
 * headers, so that entry types and paths can appear which a packer would refuse. One test puts a
 * bad entry at a time behind good ones and then unpacks good, damaged and deceptive archives; the
 * other walks along the limits for entries and bytes. The archive file is overwritten between
 * steps, so their order matters.
 */
import assert from "node:assert/strict";
import { readdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { gzipSync } from "node:zlib";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { Header, type HeaderData } from "tar";
import { validateBuiltinProjectArchive } from "./listing.ts";
import { unpackBuiltinProjectArchive } from "./unpack.ts";

type Entry = [path: string, typeFlag: string, linkpath?: string];

const FILE = "0";
const HARD_LINK = "1";
const LINK = "2";

/** Written byte by byte: no packer writes what is refused here. */
function createArchive(entries: Entry[], size = 0, endSize = 1024): Buffer {
  const headers = entries.map(([path, typeFlag, linkpath]) => {
    // A tar header takes one block of 512 bytes.
    const block = Buffer.alloc(512);
    new Header({ path, linkpath, size, mode: 0o644, type: "File" } as HeaderData).encode(block);
    // The type flag sits at offset 156. It is written over the encoded "File", since the header
    // class has names only for types it knows.
    block.write(typeFlag, 156);
    // The checksum is the sum of the header's bytes with its own field counted as eight spaces.
    // The changed type flag makes a new sum necessary, or the reader would reject the header
    // itself.
    block.fill(" ", 148, 156);
    const sum = block.reduce((total, byte) => total + byte, 0);
    block.write(`${sum.toString(8).padStart(6, "0")}\0 `, 148);
    // Content is padded to whole blocks: 600 bytes take two of them, 1024 bytes.
    return Buffer.concat([block, Buffer.alloc(Math.ceil(size / 512) * 512)]);
  });
  // Two empty blocks, 1024 bytes, mark the end of a tar; a larger endSize puts more zeros behind
  // it.
  return gzipSync(Buffer.concat([...headers, Buffer.alloc(endSize)]));
}

test("an archive with an entry that could reach out is refused before anything is written", async () => {
  const accepted: Entry[] = [
    ["./package.json", FILE],
    ["index.ts", "\0"],
    ["docs/", "5"],
    ["docs/current", LINK, "../package.json"],
    // Whoever followed these would go in circles, and twice as often with each round.
    ["docs/top", LINK, ".."],
    ["docs/up", LINK, ".."],
    ["copy", HARD_LINK, "package.json"],
    [".git/config", FILE], // It is left out.
  ];
  const unsafe = (path: string) => `contains an unsafe entry: ${path}.`;
  const escapes = (path: string) => `link escapes its root: ${path}.`;
  const refused: [entry: Entry, reason: string][] = [
    [["a/../../b", FILE], unsafe("a/../../b")],
    [["/etc/passwd", FILE], unsafe("/etc/passwd")],
    [["C:/Windows", FILE], unsafe("C:/Windows")],
    [["device", "3"], unsafe("device")],
    [["pipe", "6"], unsafe("pipe")],
    [["sparse", "S"], unsafe("sparse")],
    [["./GNUSparseFile.52/big", FILE], unsafe("./GNUSparseFile.52/big")],
    [["rights", "A"], unsafe("rights")],
    [["unknown", "Q"], unsafe("unknown")],
    [["docs/out", LINK, "../../outside"], escapes("docs/out")],
    [["bin", LINK, "/usr/bin"], escapes("bin")],
    [["docs/hard", HARD_LINK, "../x"], escapes("docs/hard")],
  ];
  await withTemporaryFolder(async (folder) => {
    const archive = path.join(folder, "project.tgz");
    const unpack = (name: string) =>
      unpackBuiltinProjectArchive(archive, path.join(folder, name), new AbortController().signal);
    for (const [entry, reason] of refused) {
      // The last entry is bad as well, so the expected message also shows that the first violation
      // is the one reported.
      await writeFile(archive, createArchive([...accepted, entry, ["../later", FILE]]));
      const message = `Built-in project archive ${reason}`;
      await assert.rejects(validateBuiltinProjectArchive(archive), { message });
    }
    // The file still holds the last refused archive. The target folder is made before the worker
    // checks anything, so it exists but has to be empty.
    await assert.rejects(unpack("refused"), /escapes its root/);
    assert.deepEqual(await readdir(path.join(folder, "refused")), []);

    await writeFile(archive, createArchive(accepted));
    await unpack("project");
    const names = ["copy", "docs", "index.ts", "package.json"];
    assert.deepEqual(await readdir(path.join(folder, "project")), names);

    // A gzip stream cut short has to fail instead of passing for a small archive.
    await writeFile(archive, createArchive(accepted).subarray(0, 100));
    await assert.rejects(unpack("broken"));
    // Once unpacked this is gzip again, not tar, and must not be unpacked a second time.
    await writeFile(archive, gzipSync(createArchive(accepted)));
    await assert.rejects(unpack("packed twice"));

    // As text, the path of "out" shortens to docs/outside and looks harmless. On disk docs/old/top
    // leads to the root, and the two ".." after it climb out of the project. Only the look at the
    // finished links finds this.
    const throughAnother: Entry[] = [
      ["docs/old/", "5"],
      ["out", LINK, "docs/old/top/../../outside"],
      ["docs/old/top", LINK, "../.."],
    ];
    await writeFile(archive, createArchive(throughAnother));
    await assert.rejects(unpack("linked"), {
      message: `Built-in project archive ${escapes("out")}`,
    });
  });
});

test("an archive may hold so many files and so many bytes, and no more", async () => {
  await withTemporaryFolder(async (folder) => {
    const archive = path.join(folder, "project.tgz");
    const entries: Entry[] = [
      ["a", FILE],
      ["b", FILE],
    ];
    // Two entries of 600 bytes reach the limit of 1200 exactly, which is still accepted.
    await writeFile(archive, createArchive(entries, 600));
    const limits = { maxEntries: 2, maxExpandedBytes: 1200 };
    await validateBuiltinProjectArchive(archive, limits);
    await assert.rejects(validateBuiltinProjectArchive(archive, { maxEntries: 1 }), {
      message: "Built-in project archive contains too many entries.",
    });
    const isTooLarge = { message: "Built-in project archive exceeds the maximum expanded size." };
    const oneByteLess = { maxExpandedBytes: 1199 };
    await assert.rejects(validateBuiltinProjectArchive(archive, oneByteLess), isTooLarge);
    // What follows the end belongs to no entry, and counts as well.
    await writeFile(archive, createArchive(entries, 600, 100_000));
    // The limit for the whole stream is 1200 + 2 * 4096 = 9392 bytes. The entries alone stay below
    // it, the 100,000 zeros behind them don't.
    await assert.rejects(validateBuiltinProjectArchive(archive, limits), isTooLarge);
  });
});
