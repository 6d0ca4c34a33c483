/**
 * Locks between processes: a lock is held while its file exists.
 *
 * Why no two processes hold one lock, and none is left behind for long when a process is killed:
 *
 * - A lock file appears whole, with the record of its owner: it is written under another name and
 *   linked into place, which fails when the name is taken.
 * - Besides its owner only a waiter removes it, and only when the owner is gone. The process id
 *   proves that at once where it means the same process to both (`processIdSpace`). Elsewhere the
 *   lock must also be two minutes old.
 * - Two waiters may judge one lock at the same time. Each looks again and removes it only while it
 *   holds the guard file beside the lock. So the slower one finds it gone, or held by a new owner,
 *   and leaves it alone.
 */
import {
  constants,
  copyFileSync,
  existsSync,
  linkSync,
  readFileSync,
  readlinkSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { hostname, uptime } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";

import { isRecord } from "@orvanta/shared/json";

import { createKVStorageError } from "../identity.ts";
import {
  createLocalKVParentFolder,
  createLocalKVTemporaryPath,
  hasErrorCode,
  nextLocalKVSequence,
  readLocalKVJsonFile,
  readRegularFileStatus,
} from "./files.ts";

const LOCAL_KV_LOCK_RETRY_MS = 10;
const LOCAL_KV_LOCK_TIMEOUT_MS = 30_000;
const LOCAL_KV_LOCK_STALE_MS = 120_000;

interface LocalKVLockRecord {
  token: string;
  pid: number;
  createdAt: string;
  /** Absent in locks of older versions. */
  processIdSpace?: string;
  /** Tells the owner from a later process that got its id. Only Linux says it. */
  processStart?: string;
}

interface LocalKVPathLock extends Partial<LocalKVLockRecord> {
  modifiedAtMs: number;
}

const processIdSpace = describeProcessIdSpace();
const processStart = readProcessStatus(process.pid)?.start;
const processStartedAtMs = Date.now() - process.uptime() * 1000;
const tokensHeldHere = new Set<string>();

/** Holds the lock while the operation runs. Locks are not re-entrant. */
export async function withLocalKVPathLock<T>(
  lockPath: string,
  operation: () => T | Promise<T>,
): Promise<T> {
  const release = await acquireLocalKVPathLock(lockPath);
  try {
    return await operation();
  } finally {
    release();
  }
}

/** Those of this process who wait for one lock. */
interface WaitingLine {
  /** Settles when the last of them has the lock, or has given up. */
  end: Promise<unknown>;
  /** When the line last moved on: whoever stands in a long one has to wait longer. */
  movedAtMs: number;
}

const waitingLines = new Map<string, WaitingLine>();

/** Only the first in the line looks at the lock file: hundreds would keep each other from working. */
export async function acquireLocalKVPathLock(lockPath: string): Promise<() => void> {
  const line = waitingLines.get(lockPath) ?? { end: Promise.resolve(), movedAtMs: 0 };
  const startedAtMs = performance.now();
  const acquired = line.end.then(() => takeLock(lockPath, line, startedAtMs));
  const end = acquired.catch(() => {}); // Whoever wanted the lock is told.
  line.end = end;
  waitingLines.set(lockPath, line);
  try {
    return await acquired;
  } finally {
    if (line.end === end) waitingLines.delete(lockPath);
  }
}

async function takeLock(
  lockPath: string,
  line: WaitingLine,
  startedAtMs: number,
): Promise<() => void> {
  const token = `${process.pid}-${Date.now().toString(36)}-${nextLocalKVSequence()}`;
  while (!createLockFile(lockPath, token)) {
    if (removeStaleLocalKVPathLock(lockPath)) continue;
    const waitedMs = performance.now() - Math.max(startedAtMs, line.movedAtMs);
    if (waitedMs >= LOCAL_KV_LOCK_TIMEOUT_MS) {
      throw createKVStorageError("Timed out waiting for a local workflow KV operation.");
    }
    await waitForRelease(lockPath);
  }
  line.movedAtMs = performance.now();
  tokensHeldHere.add(token);
  const created = readRegularFileStatus(lockPath);
  return () => {
    tokensHeldHere.delete(token);
    // Opening the file to read its token could fail, and the lock would stay as long as this process.
    const current = readRegularFileStatus(lockPath);
    // A waiter that took this process for dead may have given the lock to somebody else.
    const isOurs = current?.ino === created?.ino && current?.mtimeMs === created?.mtimeMs;
    if (isOurs) rmSync(lockPath, { force: true });
  };
}

/**
 * Waits until the lock file is gone, at most until it is time to judge it again. A busy process lets
 * go of a lock only for a moment: whoever looks less often rarely meets it, and may starve.
 */
async function waitForRelease(lockPath: string): Promise<void> {
  const startedAtMs = performance.now();
  do {
    await sleep(1);
  } while (existsSync(lockPath) && performance.now() - startedAtMs < LOCAL_KV_LOCK_RETRY_MS);
}

function createLockFile(lockPath: string, token: string): boolean {
  const record: LocalKVLockRecord = {
    token,
    pid: process.pid,
    createdAt: new Date().toISOString(),
    processIdSpace,
    processStart,
  };
  const draftPath = createLocalKVTemporaryPath(lockPath);
  createLocalKVParentFolder(lockPath);
  try {
    writeFileSync(draftPath, `${JSON.stringify(record)}\n`, { flag: "wx", mode: 0o600 });
    linkExclusively(draftPath, lockPath);
    return true;
  } catch (error) {
    if (hasErrorCode(error, "EEXIST")) return false;
    // Windows refuses a name whose file is just being deleted.
    if (process.platform === "win32" && hasErrorCode(error, "EPERM", "EACCES")) return false;
    throw error;
  } finally {
    rmSync(draftPath, { force: true });
  }
}

function linkExclusively(existingPath: string, newPath: string): void {
  try {
    linkSync(existingPath, newPath);
  } catch (error) {
    if (hasErrorCode(error, "EEXIST")) throw error;
    // Not every file system has links.
    copyFileSync(existingPath, newPath, constants.COPYFILE_EXCL);
  }
}

/** Tells whether it removed the lock, which then is free for the next who tries. */
function removeStaleLocalKVPathLock(lockPath: string): boolean {
  const seen = readLocalKVPathLock(lockPath);
  if (!seen || !isAbandoned(seen)) return false;

  const guardPath = `${lockPath}.guard`;
  if (!createLockFile(guardPath, "guard")) {
    // Whoever holds it is done in an instant, unless it was killed. The next attempt makes a new one.
    const guard = readLocalKVPathLock(guardPath);
    if (guard && isAbandoned(guard)) rmSync(guardPath, { force: true });
    return false;
  }
  try {
    const current = readLocalKVPathLock(lockPath);
    const isSame =
      current?.token === seen.token &&
      current?.pid === seen.pid &&
      current?.modifiedAtMs === seen.modifiedAtMs;
    if (isSame) rmSync(lockPath);
    return isSame;
  } finally {
    rmSync(guardPath, { force: true });
  }
}

function isAbandoned(lock: LocalKVPathLock): boolean {
  const isOwnerKnown = lock.processIdSpace !== undefined && lock.processIdSpace === processIdSpace;
  if (isOwnerKnown) return !isLocalKVLockOwnerAlive(lock);
  if (Date.now() - lock.modifiedAtMs < LOCAL_KV_LOCK_STALE_MS) return false;
  // A process id from another machine or container says nothing here.
  return lock.processIdSpace !== undefined || !isLocalKVLockOwnerAlive(lock);
}

function isLocalKVLockOwnerAlive(lock: LocalKVPathLock): boolean {
  const { token = "", pid, processStart: ownerStart, modifiedAtMs } = lock;
  if (pid === undefined) return false;
  // Linux has another id space after a restart. Elsewhere the ids are given out anew.
  if (process.platform !== "linux" && modifiedAtMs < Date.now() - uptime() * 1000) return false;
  if (pid === process.pid && !ownerStart) {
    // In a container every process has the same small id: an earlier one may have left the lock.
    // The clock alone doesn't tell, since it may have been set back.
    return tokensHeldHere.has(token) || modifiedAtMs >= processStartedAtMs;
  }
  if (!isProcessIdInUse(pid)) return false;
  const status = readProcessStatus(pid);
  return !status || (!status.isZombie && (!ownerStart || ownerStart === status.start));
}

function isProcessIdInUse(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return hasErrorCode(error, "EPERM", "EACCES");
  }
}

/** Nothing where the system is not Linux, or hides the process. */
function readProcessStatus(pid: number): { isZombie: boolean; start: string } | undefined {
  try {
    const text = readFileSync(`/proc/${pid}/stat`, "utf8");
    // The name before these fields may hold anything. The start is counted from the machine's own.
    const fields = text.slice(text.lastIndexOf(")") + 2).split(" ");
    // A killed process keeps its id until its parent has asked how it ended, which may be never.
    return { isZombie: fields[0] === "Z", start: fields[19]! };
  } catch {
    return undefined;
  }
}

function readLocalKVPathLock(lockPath: string): LocalKVPathLock | undefined {
  const status = readRegularFileStatus(lockPath);
  return status && { ...readLockRecord(lockPath), modifiedAtMs: status.mtimeMs };
}

function readLockRecord(lockPath: string): LocalKVLockRecord | undefined {
  const record = readLocalKVJsonFile(lockPath)?.content;
  const isValid =
    isRecord(record) &&
    typeof record.token === "string" &&
    record.token !== "" &&
    Number.isInteger(record.pid) &&
    (record.pid as number) > 0 &&
    typeof record.createdAt === "string";
  return isValid ? (record as unknown as LocalKVLockRecord) : undefined;
}

/** Where one process id means one process: this machine until its next start, or a container on it. */
function describeProcessIdSpace(): string | undefined {
  // What follows the first dot may change with the network.
  if (process.platform !== "linux") return hostname().split(".")[0]!;
  try {
    const boot = readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim();
    return `${boot} ${readlinkSync("/proc/self/ns/pid")}`;
  } catch {
    // A restricted /proc: the age of a lock decides.
    return undefined;
  }
}
