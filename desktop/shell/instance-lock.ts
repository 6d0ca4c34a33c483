import { createHash } from "node:crypto";
import { mkdirSync, rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import os from "node:os";
import path from "node:path";
import { DatabaseSync } from "node:sqlite";
import { setTimeout as sleep } from "node:timers/promises";

export interface InstanceLock {
  release(): void;
}

/** Sockets have short names on most systems, so a long user-data directory is named by its hash. */
function socketPath(userDataDirectory: string): string {
  const hash = createHash("sha256").update(path.resolve(userDataDirectory)).digest("hex");
  if (process.platform === "win32") return `\\\\.\\pipe\\orvanta-${hash.slice(0, 32)}`;
  const own = path.join(userDataDirectory, "instance.sock");
  if (own.length < 100) return own;
  const folder = path.join(os.tmpdir(), `orvanta-${process.getuid?.() ?? "user"}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return path.join(folder, `${hash.slice(0, 32)}.sock`);
}

const lockFile = (userDataDirectory: string) => path.join(userDataDirectory, "instance.lock");

/**
 * Makes this process the only one that works in a user-data directory.
 *
 * The lock is the operating system's own lock on a small database file: of two starts at the same
 * moment one gets it, and a process that dies in whatever way gives it back. The owner listens on a
 * socket, where a later instance tells that it was started.
 */
export async function claimInstance(
  userDataDirectory: string,
  onSecondInstance: () => void,
): Promise<InstanceLock | undefined> {
  mkdirSync(userDataDirectory, { recursive: true });
  const file = lockFile(userDataDirectory);
  const address = socketPath(userDataDirectory);
  let lock: DatabaseSync | undefined;
  try {
    lock = new DatabaseSync(file);
    lock.exec("PRAGMA busy_timeout = 0; BEGIN EXCLUSIVE");
  } catch (error) {
    lock?.close();
    const reason = (error as Error).message;
    if (!/locked|busy/i.test(reason)) {
      throw new Error(`"${file}" can't be used: ${reason}.`, { cause: error });
    }
    await callOwner(address);
    return undefined;
  }
  const server = await listen(address, onSecondInstance);
  return {
    release() {
      server.close();
      lock.close();
    },
  };
}

/**
 * Since when a process owns a user-data directory, in milliseconds since 1970. SQLite writes a journal when it
 * gets the lock, touches it never again, and removes it with the lock.
 */
export function readOwnedSince(userDataDirectory: string): number | undefined {
  return statSync(`${lockFile(userDataDirectory)}-journal`, { throwIfNoEntry: false })?.mtimeMs;
}

async function listen(address: string, onSecondInstance: () => void): Promise<Server> {
  // Only the owner of the lock gets here, so a socket that stands here is left from a crash.
  if (process.platform !== "win32") rmSync(address, { force: true });
  const server = createServer((socket) => {
    socket.on("error", () => {});
    socket.end();
    onSecondInstance();
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, resolve);
  });
  return server.unref();
}

const CALL_ATTEMPTS = 20;

/** Tells the owner; it may have taken the lock a moment ago and not listen yet. */
async function callOwner(address: string): Promise<void> {
  for (let attempt = 0; attempt < CALL_ATTEMPTS; attempt += 1) {
    const reached = await new Promise<boolean>((resolve) => {
      const socket = connect(address, () => {
        socket.end();
        resolve(true);
      });
      socket.on("error", () => resolve(false));
    });
    if (reached) return;
    await sleep(100);
  }
}
