/*
 * Drives whole applications through the calls a page makes, and checks what is handed over live
 * against what ends up in the database. The programs of the test projects are put together from
 * say and waitFor, so that a test can hold a run at a known point and let it go on by writing a
 * file. Most tests first save a turn whose answer message the run then fills, and read that answer
 * back at the end.
 */
import assert from "node:assert/strict";
import { appendFileSync, cpSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import type { RuntimeEvent } from "@orvanta/shared/live-runs";
import {
  openNewProject,
  startTestApplication,
  untilHeard,
  type TestApplication,
} from "@orvanta/testing/application";
import {
  LocalDesktopStore,
  type ConversationChanges,
  type ConversationMessage,
} from "../store/index.ts";

const NOON = "2026-01-05T12:00:00.000Z";
const times = { createdAt: NOON, updatedAt: NOON };

/** What a page saves when its user sends a message. */
function createTurn(): ConversationChanges {
  // The answer is saved as failed although runningMessageIds names it. While the run goes on it is
  // handed over as running, and only the end of the run gives it its final status.
  const messages: ConversationMessage[] = [
    { id: "question", role: "user", content: "Hi", status: "success", requestId: "turn", ...times },
    { id: "answer", role: "assistant", content: "", items: [], status: "failed", ...times },
  ];
  const session = {
    conversationId: "c",
    contextKey: "",
    title: "Hi",
    titleLocked: false,
    messages,
  };
  return {
    sessions: [{ ...session, ...times }],
    runningMessageIds: ["answer"],
    removedConversationIds: [],
    activeConversationIds: { "": "c" },
  };
}

/**
 * These ids must match those in createTurn, or the run would not find the message it answers in.
 */
const TURN = { conversationId: "c", answerMessageId: "answer", requestId: "turn" };

/**
 * The text goes unescaped into the source of the program, so it must hold no quotes or
 * backslashes.
 */
const say = (text: string) =>
  `await workflow.runNode(workflow.createOutputNode({ name: "say ${text}" }), "${text}", context);`;
/**
 * Looks for the file every 10 ms, relative to the working directory of the program. An abort ends
 * the loop as well, so a program that waits for a file nobody writes can still be stopped.
 */
const waitFor = (file: string) =>
  `while (!context.abortSignal.aborted && !process.getBuiltinModule("fs").existsSync("${file}"))
    await new Promise((resolve) => setTimeout(resolve, 10));`;

const hasSaid = (event: RuntimeEvent, text: string) =>
  event.type === "node_finished" && event.output === text;

/** What the stored answer shows, each item in a word. */
async function readAnswer({ call }: TestApplication, id: string): Promise<string[]> {
  // Relies on the order in createTurn: the question is message 0, the answer message 1. The status
  // comes first in the result, as in ["success", "Output: One."].
  const { workflowConversations } = await call("readLocalDesktopState");
  const { items = [], status } = workflowConversations[id]!.sessions[0]!.messages[1]!;
  return [status, ...items.map(({ title, content }) => `${title}: ${content}`)];
}

const INTERRUPTION = "Run failed: The run was interrupted before its final result could be saved.";

test("an answer is completed without a window, and handed whole to one that opens meanwhile", async (t) => {
  const application = await startTestApplication(t);
  const { call, events } = application;
  const { id, folderPath } = await openNewProject(
    application,
    `${say("One.")} ${waitFor("go")} ${say("Two.")} ${waitFor("end")}`,
  );
  await call("saveLocalConversationChanges", { [id]: createTurn() });
  // Not awaited, since it settles only when the run ends and the test looks at it before that.
  const run = call("runLocalProject", id, [], TURN);
  await untilHeard(application, run, ({ event }) => hasSaid(event, "One."));

  const { liveRuns, lastEventOrder } = await call("readLocalDesktopState");
  const heard = events("onLocalProjectRuntimeEvent");
  // Orders count up from 1 without gaps, so after five events the last order is 5. A page that
  // goes on behind lastEventOrder neither misses an event nor applies one twice. The program waits
  // for its file here, so nothing comes between the two readings.
  assert.deepEqual([heard.at(-1)!.order, lastEventOrder], [heard.length, heard.length]);
  const [{ runRecord, answer }] = liveRuns as [(typeof liveRuns)[0]];
  assert.deepEqual(
    [runRecord.status, runRecord.report.outputs.length, answer!.message.status],
    ["running", 1, "running"],
  );
  assert.equal(answer!.message.items![0]!.content, "One.");
  // Works only because the state was read before: that reading has put the run among those handed
  // over.
  const end = call("awaitLocalRun", "turn");
  writeFileSync(path.join(folderPath, "go"), "");
  await untilHeard(application, run, ({ event }) => hasSaid(event, "Two."));
  // The run still waits for "end". Both outputs are in the database because reading the record
  // saves the live run first.
  const stored = await call("getLocalRunRecord", id, runRecord.runId);
  assert.equal(stored!.report!.outputs.length, 2);
  writeFileSync(path.join(folderPath, "end"), "");
  assert.equal((await end).runRecord!.status, "success");
  assert.deepEqual(await readAnswer(application, id), ["success", "Output: One.", "Output: Two."]);
  // This reading also replaces the list of handed over runs with an empty one, which is why
  // awaiting the same request is refused next.
  assert.deepEqual((await call("readLocalDesktopState")).liveRuns, []);
  await assert.rejects(call("awaitLocalRun", "turn"), {
    message: 'No run goes on for the request "turn".',
  });
});

test("a run that asks is handed over once, until it has ended", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id, folderPath } = await openNewProject(
    application,
    `const question = workflow.createUserInputNode({
      name: "ask",
      createRequestId: () => "question",
      resolveRequest: () => ({ title: "Shall I go on?", params: [] }),
    });
    await workflow.runNode(question, "", context); ${say("Yes.")} ${waitFor("go")}`,
  );
  await call("saveLocalConversationChanges", { [id]: createTurn() });
  // Settles at the question, because the process ends there. From then on the run is handed over
  // from those that wait, with its record taken from the database.
  const asked = await call("runLocalProject", id, [], TURN);
  const readStatuses = async () =>
    (await call("readLocalDesktopState")).liveRuns.map(({ runRecord }) => runRecord.status);
  assert.deepEqual(await readStatuses(), ["waiting_for_input"]);

  const answer = () =>
    call("submitLocalWorkflowUserInput", id, asked.runRecord!.runId, {
      requestId: "question",
      executionRequestId: "go-on",
      values: {},
    });
  const run = answer();
  // The first answer is already under way, so a second one to the same question must not start the
  // run again.
  await assert.rejects(answer(), /is not waiting for user input/);
  await untilHeard(application, run, ({ event }) => hasSaid(event, "Yes."));
  // Until the continued run ends, it may be both among the followed and the waiting ones. It must
  // be listed once, not as "running" and "waiting_for_input".
  assert.deepEqual(await readStatuses(), ["running"]);
  writeFileSync(path.join(folderPath, "go"), "");
  await run;
  assert.deepEqual(await readStatuses(), []);
  const said = ["success", "Shall I go on?: ", "Output: Yes."];
  assert.deepEqual(await readAnswer(application, id), said);
});

test("the page has the last word about an answer", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id } = await openNewProject(application, say("Too late."));
  const turn = createTurn();
  await call("saveLocalConversationChanges", { [id]: turn });
  const run = call("runLocalProject", id, [], TURN);
  const [question, answer] = turn.sessions[0]!.messages as [
    ConversationMessage,
    ConversationMessage,
  ];
  const stopped = {
    ...answer,
    requestId: "turn",
    items: [{ id: "i", title: "Stopped", content: "" }],
  };
  // The page replaces the answer while the run, which nobody cancels, goes on to its end.
  turn.sessions[0]!.messages = [question, stopped];
  await call("saveLocalConversationChanges", { [id]: { ...turn, runningMessageIds: [] } });
  // Waiting for the end matters: only then would an answer written by the run have replaced that
  // of the page.
  await run;
  assert.deepEqual(await readAnswer(application, id), ["failed", "Stopped: "]);
});

test("of an application that is killed, everything is there that it had shown", async (t) => {
  const application = await startTestApplication(t);
  const { call, home } = application;
  const { id } = await openNewProject(
    application,
    `${say("One.")} ${say("Two.")} ${waitFor("never")}`,
  );
  await call("saveLocalConversationChanges", { [id]: createTurn() });
  const killed = call("runLocalProject", id, [], TURN);
  await untilHeard(application, killed, ({ event }) => hasSaid(event, "Two."));
  // What the process would leave at this moment.
  const left = path.join(home, "left");
  // Copied while the run waits for a file that never comes, so the copy holds an open run and its
  // journal, as after a kill.
  cpSync(path.join(home, "user-data"), left, { recursive: true });
  // Somebody has looked at the database first, and given up what was open there.
  const store = new LocalDesktopStore(path.join(left, "orvanta.sqlite"));
  // Marks the run as interrupted before the restoration sees it. The restoration must then write
  // over that record, not take it for the true end of the run.
  store.recoverInterruptedLocalRuns();
  store.close();
  const journals = path.join(left, "live-runs");
  const [journal] = readdirSync(journals);
  // What no run of ours has told, and the half of what one was about to.
  appendFileSync(path.join(journals, journal!), '{"type":"timer_started"}\n{"type":"node_');
  // Its first line has no runRecord, so there is no run to build on. The journal is dropped
  // without stopping the restoration of the other one.
  writeFileSync(path.join(journals, "beheaded.jsonl"), '{"type":"node_started","runId":"r"}\n');
  await application.shell.quit();

  // Starts on the copy, and so meets the journals as the next start after a kill would.
  const next = await startTestApplication(t, { ORVANTA_DESKTOP_USER_DATA_DIR: left });
  assert.deepEqual(await readAnswer(next, id), [
    "failed",
    "Output: One.",
    "Output: Two.",
    INTERRUPTION,
  ]);
  const [run] = await next.call("listLocalRunRecords", id);
  const { status, interrupted, report } = (await next.call("getLocalRunRecord", id, run!.runId))!;
  assert.deepEqual([status, interrupted, report!.outputs.length], ["aborted", true, 2]);
  // A journal that can't be restored would stay for another start. An empty folder shows that
  // neither the strange event, the half line nor the lost head made one fail.
  assert.deepEqual(readdirSync(journals), []);
  // Its folder lies in that of the first, which Windows removes only when nobody uses it.
  await next.shell.quit();
});

test("a run keeps its files when its conversation is deleted", async (t) => {
  const application = await startTestApplication(t);
  const { call, host } = application;
  const { id, folderPath } = await openNewProject(application, waitFor("go"));
  const given = [{ name: "a.txt", mimeType: "text/plain", bytes: new Uint8Array([1]) }];
  const [file] = await call("uploadLocalWorkflowFileBuffers", id, given, { conversationId: "c" });
  const turn = createTurn();
  turn.sessions[0]!.messages[0]!.attachments = [file!];
  await call("saveLocalConversationChanges", { [id]: turn });
  // The file is now named by the message and by the arguments of the run. Once the conversation is
  // deleted, only the run still holds it.
  const run = call("runLocalProject", id, ["--file", JSON.stringify(file)], TURN);

  const deletion = { ...turn, sessions: [], removedConversationIds: ["c"] };
  await call("saveLocalConversationChanges", { [id]: deletion });
  // Looks at both phases, since the file is found differently in each: in the arguments of the
  // live run while it goes on, and through the database once it has ended.
  for (const status of ["running", "success"]) {
    if (status === "success") {
      writeFileSync(path.join(folderPath, "go"), "");
      assert.equal((await run).runRecord!.status, status);
    }
    await host.store.getMigrationFileCleanupCoordinator().cleanup();
    assert.equal((await call("getLocalWorkflowFile", file!.id)).metadata.name, "a.txt");
  }
});

test("what a run has said can be read though it can't be stored, and is stored later", async (t) => {
  const application = await startTestApplication(t);
  const { call, host } = application;
  const { id, folderPath } = await openNewProject(
    application,
    `${say("Here I am.")} ${waitFor("go")}`,
  );
  // Fails only the storing of an ended run. Live records are written by another method, so the run
  // is still listed as running.
  const storing = await host.store.withMigrationFileReferenceWrite((database) =>
    t.mock.method(database, "upsertLocalRunRecord", () => {
      throw new Error("database or disk is full");
    }),
  );
  const readStatuses = async () =>
    (await call("listLocalRunRecords", id)).map(({ status }) => status);
  const run = call("runLocalProject", id, [], { requestId: "r" });
  // The run is listed once its first events have been passed on, which happens outside this call,
  // so the test has to poll.
  while ((await readStatuses()).length === 0) await pause(50);
  writeFileSync(path.join(folderPath, "go"), "");
  const { report, runRecord, storageFailure } = await run;
  // The result tells how the run went, and the failure to store it stands beside that without
  // changing the status.
  assert.deepEqual([runRecord!.status, storageFailure], ["success", "database or disk is full"]);
  assert.match(JSON.stringify(report!.outputs), /Here I am/);
  assert.deepEqual(await readStatuses(), ["running"]);

  // A page that opens now learns that it has ended.
  assert.equal((await call("readLocalDesktopState")).liveRuns.length, 1);
  assert.equal((await call("awaitLocalRun", "r")).runRecord!.status, "success");
  storing.mock.restore();
  // Only reads: the run has to be stored without anybody asking for it again.
  while ((await readStatuses())[0] !== "success") await pause(50);
  assert.deepEqual((await call("readLocalDesktopState")).liveRuns, []);
});

test("a run whose process is killed says that it has failed, behind what it has said", async (t) => {
  const application = await startTestApplication(t);
  const { call, events } = application;
  // The kill leaves the program no chance to report its end. The wait behind it keeps the program
  // from finishing normally before the signal takes effect.
  const { id } = await openNewProject(
    application,
    `${say("One.")} process.kill(process.pid, "SIGKILL"); ${waitFor("never")}`,
  );
  await call("saveLocalConversationChanges", { [id]: createTurn() });
  const { runRecord } = await call("runLocalProject", id, [], TURN);
  const { status, nodes, result } = runRecord!.report!;
  assert.deepEqual([status, nodes.length, result.ok], ["failed", 1, false]);
  // The process never sent this event; it is made up in its place, and has to come behind all that
  // the run did tell.
  assert.equal(events("onLocalProjectRuntimeEvent").at(-1)!.event.type, "workflow_failed");
  // The message stops after the exit code because the program printed nothing; otherwise the
  // output would follow on a new line.
  assert.deepEqual(await readAnswer(application, id), [
    "failed",
    "Output: One.",
    "Run failed: The process ended without a report (exit code 1).",
  ]);
});

test("a run keeps its memory of a deleted conversation until its end, then it goes", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id, folderPath } = await openNewProject(
    application,
    `const { conversation } = context.kv;
    await conversation.setValue("secret", "told"); ${say("One.")} ${waitFor("go")}
    await context.kv.workflow.setValue("read", await conversation.getValue("secret"));`,
  );
  const source = path.join(folderPath, "index.ts");
  const executor = 'projectType: "conversation", workflow: main, createInput: ({ args }) => args';
  const text = readFileSync(source, "utf8").replace('projectType: "workflow"', executor);
  // Turns the project into a conversation before its first run. Each pattern reaches to the end of
  // its line, so the entrypoint settings go as a whole.
  writeFileSync(source, text.replace(/defaultEntrypoint: .*|entrypoints: .*/g, ""));
  const run = call("runLocalProject", id, [], TURN);
  await untilHeard(application, run, ({ event }) => hasSaid(event, "One."));
  // Falls between the writing and the reading of "secret" in the program, which waits for its file
  // meanwhile.
  await call("deleteLocalConversationMemory", id, "c");
  writeFileSync(path.join(folderPath, "go"), "");
  assert.equal((await run).runRecord!.status, "success");
  const { items } = await call("listLocalProjectKVEntries", id);
  // "read" holds "told", so the run could still read its memory after the deletion. "secret" is no
  // longer listed, so the memory went once the run had ended.
  assert.deepEqual(
    items.map(({ key, valuePreview }) => [key, valuePreview]),
    [["read", "told"]],
  );
  // Deleting the memory of a conversation leaves the record of its run in place.
  assert.equal((await call("listLocalRunRecords", id)).length, 1);
});
