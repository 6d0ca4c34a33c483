/*
 * Reads a response body chunk by chunk, counts and hashes it on the way to disk, and resolves only
 * when both the count and the SHA-256 agree with the given values. The arguments and a declared
 * length are checked before the file is made. The controller is awaited on both sides of each
 * read. A flag set after the last check tells the cleanup whether the file stays.
 */
import { createHash } from "node:crypto";
import { mkdir, open, rm, type FileHandle } from "node:fs/promises";
import path from "node:path";
import { readIdentityResponseContentLength } from "../feed.ts";
import { isArchiveSize, SHA256_PATTERN } from "../release-manifest.ts";
import type { BuiltinProjectDownloadController } from "./controller.ts";

/**
 * Writes the body of a response into a new file as it arrives, and checks it against what was promised.
 * While the download is paused nothing is read, so the connection waits. No half of a file stays.
 */
export async function downloadBuiltinResourceToFile(
  response: Response,
  targetPath: string,
  { size, sha256 }: { size: number; sha256: string },
  onProgress: (received: number) => void,
  control: BuiltinProjectDownloadController,
): Promise<void> {
  if (!isArchiveSize(size)) {
    throw new Error("Built-in resource size is outside the allowed range.");
  }
  if (!SHA256_PATTERN.test(sha256)) throw new Error("Built-in resource SHA-256 is invalid.");
  if (!response.body) throw new Error("Built-in resource download has no response body.");
  const reader = response.body.getReader();
  let file: FileHandle | undefined;
  let isComplete = false;
  try {
    const declared = readIdentityResponseContentLength(response, "Built-in resource response");
    if (declared !== undefined && declared !== size) {
      throw new Error("Built-in resource Content-Length does not match its manifest.");
    }
    await mkdir(path.dirname(targetPath), { recursive: true });
    // With "wx" this fails where the path is taken. No handle is set then, so the cleanup leaves
    // that other file alone.
    file = await open(targetPath, "wx");
    const hash = createHash("sha256");
    let received = 0;
    for (;;) {
      await control.waitUntilRunnable();
      const { done, value: chunk } = await reader.read();
      // A pause or cancel may come while the read is pending; the chunk in hand then waits here,
      // unwritten.
      await control.waitUntilRunnable();
      if (done) break;
      received += chunk.length;
      // Checked before the write: with a size of 100 and 90 received, a chunk of 20 makes 110 and
      // never reaches the disk.
      if (received > size) throw new Error("Built-in resource size exceeds its manifest.");
      hash.update(chunk);
      await writeWhole(file, chunk);
      onProgress(received);
    }
    if (received !== size) throw new Error("Built-in resource size does not match its manifest.");
    if (hash.digest("hex") !== sha256.toLowerCase()) {
      throw new Error("Built-in resource SHA-256 verification failed.");
    }
    isComplete = true;
  } finally {
    if (!isComplete) reader.cancel().catch(() => {}); // Its connection may have ended by itself.
    await file?.close().catch(() => {});
    if (file && !isComplete) await rm(targetPath, { force: true }).catch(() => {});
  }
}

async function writeWhole(file: FileHandle, chunk: Uint8Array): Promise<void> {
  // One write may take less than it is given: of 10 bytes it may take 6, and the next begins at
  // offset 6. Without the check for zero this could loop forever.
  for (let written = 0; written < chunk.length;) {
    const { bytesWritten } = await file.write(chunk, written);
    if (bytesWritten === 0) throw new Error("Unable to write the built-in resource to disk.");
    written += bytesWritten;
  }
}
