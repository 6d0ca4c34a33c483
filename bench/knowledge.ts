import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import {
  createKnowledgeDocument,
  createLocalWorkflowPersistentValueContext,
  editKnowledgeDocument,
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
    ];
  });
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
    return editKnowledgeDocument(context, { id: `d${1 + ((edited * 37) % size)}` });
  };
  // Within one lock they reach the disk together, in a fraction of the time.
  await context.persistentValue.workflow.withLock!(async () => {
    while (created < size) await create();
  });
  return { create, edit };
}
