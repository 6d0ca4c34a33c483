import { rm } from "node:fs/promises";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import type { LocalDesktopStore, LocalRunRecord } from "../store/index.ts";
import { LiveRunState, type LiveLocalRun } from "./live-run.ts";
import { storeRunAnswer } from "./run-answers.ts";
import { listLeftRunJournals, readLeftRunJournal } from "./run-journal.ts";

/**
 * Brings into the database what runs had told when their application was killed. Belongs to its next
 * start, before the runs that are still open there count as interrupted.
 */
export async function restoreLeftRuns(
  journalFolder: string,
  database: LocalDesktopStore,
): Promise<void> {
  for (const journal of await listLeftRunJournals(journalFolder)) {
    try {
      const run = await readLeftRun(journal);
      if (run) restore(run, database);
      await rm(journal, { force: true });
    } catch (error) {
      // It stays for the next start.
      console.warn("[live-runs] an interrupted run can't be restored.", error);
    }
  }
}

/** None when the run had told nothing yet, or the head of its journal is lost. */
async function readLeftRun(journal: string): Promise<LiveLocalRun | undefined> {
  let state: LiveRunState | undefined;
  let hasTold = false;
  for await (const record of readLeftRunJournal(journal)) {
    if (state) {
      state.add(record as unknown as RuntimeEvent);
      hasTold = true;
    } else {
      if (!record.runRecord) return undefined;
      state = new LiveRunState(record as unknown as LiveLocalRun);
    }
  }
  return hasTold ? state!.read() : undefined;
}

function restore(
  { projectId: workflowId, runRecord, answer }: LiveLocalRun,
  database: LocalDesktopStore,
): void {
  const run = storeLeftRun(database, workflowId, runRecord);
  if (answer) storeRunAnswer(database, workflowId, answer, run);
}

/** Answers the run as it has ended in the database, if it has: then only its answer is missing. */
function storeLeftRun(
  database: LocalDesktopStore,
  workflowId: string,
  run: LocalRunRecord,
): LocalRunRecord {
  const stored = database.getLocalRunRecord(workflowId, run.runId);
  // One that was merely given up there has told more than was known then.
  if (stored?.interrupted) return database.upsertLocalRunRecord(workflowId, run);
  const isOpen = database.upsertLiveLocalRunRecord(workflowId, run);
  return stored && !isOpen ? stored : run;
}
