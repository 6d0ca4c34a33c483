/*
 * Fills two knowledge libraries on disk, one with 100 documents and one with 10,000, and measures
 * how much slower the large one is to change. Each library is a set of three closures over its own
 * store and counters, so successive calls go on to other documents. Creating and editing are
 * reported as ratios of large to small; searching is timed on the large library alone, once for
 * its whole length and once for how long it holds up the thread.
 */
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import {
  createKnowledgeDocument,
  createLocalWorkflowPersistentValueContext,
  editKnowledgeDocument,
  searchKnowledgeDocuments,
} from "orvanta/stores";
import { median, time, type Measurement } from "./measurement.ts";

const TRIES = 100;
const markdown = "What was found out, and where to look for more.\n".repeat(40);

/** What it costs to create a document, and to edit any of them, when there are few and when many. */
export async function measureKnowledge(): Promise<Measurement[]> {
  return withTemporaryFolder(async (directory) => {
    const few = await openLibrary(path.join(directory, "few"), 100);
    const many = await openLibrary(path.join(directory, "many"), 10_000);
    // Taken in pairs, so that whatever else the machine does slows both.
    const compare = (change: "create" | "edit") =>
      median(TRIES, async () => (await time(many[change])) / (await time(few[change])));
    const unit = "× with 100";
    return [
      {
        what: "knowledge document created, 100 stored",
        value: await median(TRIES, () => time(few.create)),
        unit: "ms",
      },
      {
        what: "knowledge document created, 10,000 stored",
        value: await compare("create"),
        unit,
        atMost: 2,
      },
      {
        what: "knowledge document edited, 10,000 stored",
        value: await compare("edit"),
        unit,
        atMost: 2,
      },
      {
        what: "search of 10,000 knowledge documents",
        value: await median(5, () => time(many.search)),
        unit: "ms",
        atMost: 2000,
      },
      {
        what: "… longest pause of the host meanwhile",
        value: await median(5, () => timeLongestPause(many.search)),
        unit: "ms",
        atMost: 50,
      },
    ];
  });
}

/** How long nothing else could be done. */
async function timeLongestPause(operation: () => Promise<unknown>): Promise<number> {
  // A timer without a delay ticks as often as it can, so a gap between two ticks is time in which
  // the thread was busy. Ticks at 1, 2, 45 and 46 ms give a longest pause of 43 ms.
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  });
  await operation();
  clearInterval(timer);
  // Counts the stretch since the last tick as well. An operation that never let the timer run
  // would otherwise seem to have caused no pause.
  return Math.max(longest, performance.now() - last);
}

async function openLibrary(rootDir: string, size: number) {
  const options = { rootDir, workflowName: "bench" };
  const context = { persistentValue: createLocalWorkflowPersistentValueContext(options) };
  let created = 0;
  let edited = 0;
  const create = () => {
    created += 1;
    return createKnowledgeDocument(context, { id: `d${created}`, title: "Note", markdown });
  };
  const edit = () => {
    edited += 1;
    // Spreads the edits over the library: with 100 documents they go to d38, d75, d12 and so on.
    // As 37 shares no factor with 100 or 10,000, each document has its turn before one comes
    // again, and the ids stay within 1 to size.
    return editKnowledgeDocument(context, { id: `d${1 + ((edited * 37) % size)}` });
  };
  // Within one lock they reach the disk together, in a fraction of the time.
  await context.persistentValue.workflow.withLock!(async () => {
    while (created < size) await create();
  });
  // The phrase as a whole stands in none of the documents, though "found" and "to" do.
  const search = () => searchKnowledgeDocuments(context, { query: "nowhere to be found" });
  return { create, edit, search };
}
