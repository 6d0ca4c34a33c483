import { createHash } from "node:crypto";
import { mkdirSync, rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import os from "node:os";
import path from "node:path";
import { DatabaseSync } from "node:sqlite";
import { setTimeout as sleep } from "node:timers/promises";

export interface InstanceLock {
  /** For an owner that is about to end: a later instance then waits for that. */
  stopListening(): void;
  release(): void;
}

/** An owner that ends may first have to end by force what it has started, and that takes its time. */
const PATIENCE_MS = 15_000;
const ATTEMPT_PAUSE_MS = 100;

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
 * socket, where a later instance tells that it was started. Where nobody answers, the owner has only
 * just begun or is about to end, and the later one tries for the lock again.
 */
export async function claimInstance(
  userDataDirectory: string,
  onSecondInstance: () => void,
): Promise<InstanceLock | undefined> {
  mkdirSync(userDataDirectory, { recursive: true });
  const address = socketPath(userDataDirectory);
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await sleep(ATTEMPT_PAUSE_MS)) {
    const lock = takeLock(userDataDirectory);
    if (lock) {
      const server = await listen(address, onSecondInstance);
      return {
        stopListening: () => void server.close(),
        release() {
          server.close();
          lock.close();
        },
      };
    }
    if (await callOwner(address)) return undefined;
  }
  throw new Error(
    `Another Orvanta still works in "${userDataDirectory}" and doesn't answer. ` +
      "Wait until it has ended, or end its process.",
  );
}

/** Nothing while another process has it. */
function takeLock(userDataDirectory: string): DatabaseSync | undefined {
  const file = lockFile(userDataDirectory);
  let lock: DatabaseSync | undefined;
  try {
    lock = new DatabaseSync(file);
    lock.exec("PRAGMA busy_timeout = 0; BEGIN EXCLUSIVE");
    return lock;
  } catch (error) {
    lock?.close();
    const reason = (error as Error).message;
    if (/locked|busy/i.test(reason)) return undefined;
    throw new Error(`"${file}" can't be used: ${reason}.`, { cause: error });
  }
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

/** Tells the owner that this process was started, and answers whether it has heard that. */
function callOwner(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.setTimeout(PATIENCE_MS, () => socket.destroy());
    socket.on("error", () => {}); // It closes after that, too.
    socket.on("end", () => resolve(true)).on("close", () => resolve(false));
    socket.resume();
  });
}
