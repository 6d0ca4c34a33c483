/*
 * Runs the conversation functions of the desktop store against a store that the testing package
 * starts for each test. The tests open a new project, begin a conversation in it, act as a user
 * would, and then read the outcome back from the shared store. Questions put to the user are
 * answered through `store.answer`, and `store.hold` keeps a host call waiting until it is
 * released, so that a test can act in between.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore, type TestStore } from "@orvanta/testing/store";
import { parseArgs } from "../../model/params/index.ts";
import {
  changeConversationDraft,
  createConversation,
  deleteConversation,
  editConversationQueuedInput,
  findConversation,
  loadWorkflows,
  readConversationDraft,
  readConversationsOfPlace,
  readOpenPlace,
  renameConversation,
  runConversation,
  selectConversation,
  selectWorkflow,
  setConversationTitleLocked,
  updateFileContent,
  uploadConversationFiles,
  useDesktopStore,
} from "../index.ts";
import { hydrateLocalDesktopState } from "./index.ts";

initI18n({ preference: "en" });

/**
 * A function, since conversations are looked up in whichever place is open at the time of the
 * call.
 */
const readState = () => readConversationsOfPlace(readOpenPlace())!;
const readDraft = (id: string) => readConversationDraft(useDesktopStore.getState(), id);

/** Opens a project and begins a conversation with it. */
async function beginConversation({ application }: TestStore): Promise<string> {
  const { id } = await openNewProject(application, "");
  await loadWorkflows({ selectDefault: false });
  // The conversation is created in the open place, so the project has to be selected first.
  assert.equal(await selectWorkflow(id), true);
  await hydrateLocalDesktopState();
  createConversation();
  return readState().activeConversationId!;
}

test("a message that the user doesn't save their files for is not sent", async (t) => {
  const store = await startTestStore(t);
  const id = await beginConversation(store);
  store.answer = () => false;
  // The edit leaves package.json unsaved, which is what makes the run ask before it sends.
  updateFileContent("package.json", "{ }");
  assert.equal(await runConversation({ args: [], messageText: "Hi" }), false);
  assert.equal(store.questions.length, 1);
  assert.deepEqual(findConversation(readOpenPlace(), id)!.messages, []);
});

test("the copy of a waiting message says what was typed", async (t) => {
  const id = await beginConversation(await startTestStore(t));
  // Holds just the setting that turns the input queue on; the cast stands in for the rest of the
  // structure.
  const structure = { structure: { conversation: { inputQueue: { enabled: true } } } } as never;
  // Quotes and apostrophes mean something to an argument parser, so joining the parsed args again
  // might not give this text back.
  const typed = `It's "late", isn't it?`;
  for (const messageText of ["Hi", typed]) {
    const input = { args: parseArgs(messageText), messageText };
    await runConversation(input, undefined, undefined, structure);
  }
  // "Hi" is run at once and the second text waits behind it, so the first queued input is the
  // typed one.
  const [waiting] = findConversation(readOpenPlace(), id)!.queuedInputs!;
  editConversationQueuedInput(id, waiting!.id);
  assert.equal(readDraft(id).params.argsText, typed);
});

test("a file belongs to the message that it was chosen for, whatever is shown by then", async (t) => {
  const store = await startTestStore(t);
  const first = await beginConversation(store);
  await runConversation({ args: [], messageText: "Hi" });
  // Held, so that another conversation is in front by the time the files arrive.
  const release = store.hold("uploadLocalWorkflowFiles");
  store.application.shell.picks.push([path.resolve(import.meta.filename)]);
  const uploaded = uploadConversationFiles(first);
  createConversation();
  const second = readState().activeConversationId!;
  release();
  await uploaded;
  assert.deepEqual(
    [first, second].map((id) => readDraft(id).attachments.map(({ name }) => name)),
    [[path.basename(import.meta.filename)], []],
  );
});

test("the conversation in front of the user stays when another one is deleted", async (t) => {
  const store = await startTestStore(t);
  const first = await beginConversation(store);
  const begin = async (text: string) => {
    createConversation();
    await runConversation({ args: [], messageText: text });
    return readState().activeConversationId!;
  };
  await runConversation({ args: [], messageText: "first" });
  // The second is finished before the third begins, so the third is the newest.
  const [second, third] = [await begin("second"), await begin("third")];
  selectConversation(second);
  changeConversationDraft(second, () => ({ messageText: "Not sent yet" }));
  deleteConversation(first);
  assert.equal(readState().activeConversationId, second);
  assert.equal(readDraft(second).messageText, "Not sent yet");
  deleteConversation(second);
  assert.equal(readState().activeConversationId, third);

  setConversationTitleLocked(third, true);
  renameConversation(third, "Another name");
  // The title came from the first message, and the lock keeps it against renaming.
  assert.equal(findConversation(readOpenPlace(), third)!.title, "third");
  deleteConversation(third);
  // Deleting the last conversation leaves a fresh one, not an empty list.
  assert.deepEqual(
    readState().sessions.map(({ title }) => title),
    ["New conversation"],
  );
});
