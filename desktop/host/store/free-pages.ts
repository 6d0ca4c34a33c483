import { performance } from "node:perf_hooks";
import type { DatabaseSync } from "node:sqlite";

/** So many pages stay for what is stored next. */
const KEPT_PAGES = 1000;
/** About a megabyte, which takes a few milliseconds. */
const PAGES_PER_STEP = 250;
const STEP_PAUSE_MS = 100;
const REST_MS = 60_000;
/** The part of the time that the host may have worked, and still counts as idle. */
const MOST_WORK = 0.2;

/** Has a new database note its free pages in a way that lets it give them back. Any other stays as it is. */
export function prepareGivingBack(database: DatabaseSync): void {
  database.exec("PRAGMA auto_vacuum = INCREMENTAL");
}

/**
 * Gives the disk back what deleted records have left in the database: a little at a time, and only while the host
 * has nothing else to do. The function that is given back ends it.
 */
export function startGivingBack(database: DatabaseSync, restMs = REST_MS): () => void {
  const read = (name: string) => {
    const row = database.prepare(`PRAGMA ${name}`).get() ?? {};
    return Number(Object.values(row)[0]);
  };
  if (read("auto_vacuum") === 0) return () => {};
  let timer: NodeJS.Timeout;
  let work = performance.eventLoopUtilization();
  let isUnderWay = false;

  function wait(): void {
    timer = setTimeout(step, isUnderWay ? STEP_PAUSE_MS : restMs).unref();
  }

  function step(): void {
    const before = work;
    work = performance.eventLoopUtilization();
    if (performance.eventLoopUtilization(work, before).utilization <= MOST_WORK) {
      const wasUnderWay = isUnderWay;
      isUnderWay = read("freelist_count") > KEPT_PAGES && giveBack();
      // The file itself becomes smaller only now.
      if (wasUnderWay && !isUnderWay) database.exec("PRAGMA wal_checkpoint");
    }
    wait();
  }

  function giveBack(): boolean {
    const patience = read("busy_timeout");
    try {
      // Another program, such as a backup, may keep the database. Nobody is to wait for that here.
      database.exec("PRAGMA busy_timeout = 0");
      database.exec(`PRAGMA incremental_vacuum(${PAGES_PER_STEP})`);
      return true;
    } catch {
      return false; // There is time for it later.
    } finally {
      database.exec(`PRAGMA busy_timeout = ${patience}`);
    }
  }

  wait();
  return () => clearTimeout(timer);
}
