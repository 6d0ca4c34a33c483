/*
 * Runs workflows through a whole test application: a test opens an example or a small project
 * whose program is given as text, and calls the host as a page would. It then compares what the
 * call returned with the events that were heard and with the record that the store gives back.
 * Several tests restart or quit the application, cancel a run or change the project in between, to
 * see what stays of a run. The programs run in processes of their own, so tests that need a
 * certain moment wait for an event before they act.
 */
import assert from "node:assert/strict";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { readFile, rename, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { test } from "node:test";
import { updatePackageJson } from "@orvanta/shared/project-files";
import {
  openExample,
  openNewProject,
  startTestApplication,
  untilHeard,
} from "@orvanta/testing/application";

test("a workflow is run, asks, goes on with the answer, and is found again after a restart", async (t) => {
  const application = await startTestApplication(t);
  const { call, events } = application;
  const { id } = await openExample(application, "treasure");
  // The call ends when the run asks its first question; it doesn't wait for an answer.
  const asked = await call("runLocalProject", id, [], { requestId: "one", runtimeLocale: "en" });
  const { runId, status, pendingUserInput } = asked.runRecord!;
  // A run that waits has exit code 1, so only the status tells it from one that failed.
  assert.deepEqual([asked.exitCode, status, asked.stdout], [1, "waiting_for_input", ""]);
  const heard = events("onLocalProjectRuntimeEvent");
  // From first to last, the events carry the request id of the page and the run id that the record
  // has in the end.
  assert.deepEqual(
    heard.map(({ projectId, requestId, event }) => [projectId, requestId, event.runId]),
    heard.map(() => [id, "one", runId]),
  );
  // The question is the last event but one; what comes after it is left open here.
  assert.deepEqual(
    [heard[0]!.event.type, heard.at(-2)!.event.type],
    ["workflow_started", "user_input_requested"],
  );

  const answer = (requestId: string, way: string) =>
    call("submitLocalWorkflowUserInput", id, runId, {
      requestId,
      executionRequestId: `to-${way}`,
      values: { way },
    });
  // A wrong question id must change nothing: the right one is accepted straight after.
  await assert.rejects(answer("elsewhere", "cave"), {
    message: `Local run "${runId}" is waiting for a different input request.`,
  });
  const inCave = await answer(pendingUserInput!.requestId, "cave");
  assert.equal(inCave.runRecord!.runId, runId);
  // The list holds all events since the start, so the index heard.length is the first one after
  // the answer: with 8 heard before, it is number 8. It belongs to the request id of the new
  // process.
  const goneOn = events("onLocalProjectRuntimeEvent")[heard.length]!;
  assert.deepEqual([goneOn.requestId, goneOn.event.type], ["to-cave", "user_input_resolved"]);
  const found = await answer(inCave.runRecord!.pendingUserInput!.requestId, "open");
  assert.deepEqual([found.exitCode, found.runRecord!.status], [0, "success"]);
  // The run has ended, so its status is what refuses the answer, before the id is compared. That
  // is why the message differs from the one above.
  await assert.rejects(answer("cave", "open"), /is not waiting for user input/);

  const next = await application.restart();
  const runs = await next.call("listLocalRunRecords", id);
  // Three attempts have left one record, with both answers in it.
  assert.deepEqual(
    runs.map((run) => [run.runId, run.status, run.resolvedUserInputs?.length]),
    [[runId, "success", 2]],
  );
  // The page gets output and report beside the record and not in it. Put together again, they must
  // equal what is stored.
  const stored = await next.call("getLocalRunRecord", id, runId);
  const { stdout, stderr, report } = found;
  assert.deepEqual(stored, { stdout, stderr, report, ...found.runRecord });
});

test("a run counts the tokens of all its attempts", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  // The program starts from the top at each attempt, so it reports its 5 tokens every time. Its
  // two questions have the ids "1" and "2", made from the round.
  const { id, folderPath } = await openNewProject(
    application,
    `await context.tokenUsage.report({ totalTokens: 5 });
    const question = workflow.createUserInputNode({
      name: "ask",
      params: [],
      createRequestId: (round) => String(round),
    });
    for (const round of [1, 2]) await workflow.runNode(question, round, context);`,
  );
  const source = path.join(folderPath, "index.ts");
  const counting = "workflow: main, tokenUsage: { enabled: true }";
  // Turns on token counting in the source of the new project.
  await writeFile(source, (await readFile(source, "utf8")).replace("workflow: main", counting));
  const results = [await call("runLocalProject", id, [])];
  const { runId } = results[0]!.runRecord!;
  // Question "1" was asked by the first run. Its answer leads to question "2", and the answer to
  // that one to the end.
  for (const requestId of ["1", "2"]) {
    const answer = { requestId, executionRequestId: `after ${requestId}`, values: {} };
    results.push(await call("submitLocalWorkflowUserInput", id, runId, answer));
  }
  // Each attempt adds its own 5 tokens and one call to what the run had used before: 5, then 5 + 5
  // = 10, then 10 + 5 = 15.
  const counted = results.map(({ report }) => report!.tokenUsage!.run);
  assert.deepEqual(
    counted.map(({ totalTokens, calls }) => [totalTokens, calls]),
    [
      [5, 1],
      [10, 2],
      [15, 3],
    ],
  );
});

test("a mistake that is saved while a question waits takes neither the question nor its answers", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id, folderPath } = await openExample(application, "treasure");
  const { runRecord } = await call("runLocalProject", id, []);
  const { runId, pendingUserInput } = runRecord!;
  // The same answer is sent three times with one execution id, so an attempt that fails must not
  // use that id up.
  const answer = {
    requestId: pendingUserInput!.requestId,
    executionRequestId: "answer",
    values: { way: "cave" },
  };
  const source = path.join(folderPath, "index.ts");
  const text = await readFile(source, "utf8");
  // The first mistake can't be parsed at all. The second is valid code that fails when the
  // workflow is built, as the example has a node of that name already.
  for (const [mistake, reason] of [
    ["const = 1;", /index\.ts:\d+:\d+: Unexpected token/],
    [
      `workflow.createOutputNode({ name: "crossroads" });`,
      /\nDuplicate node name "crossroads"\. \(index\.ts/,
    ],
  ] as const) {
    // Added to the unchanged text each time, so the second round has only its own mistake.
    await writeFile(source, text + mistake);
    await assert.rejects(call("submitLocalWorkflowUserInput", id, runId, answer), reason);
    // The refused answer must leave the run waiting, or it couldn't be sent again.
    assert.equal((await call("getLocalRunRecord", id, runId))!.status, "waiting_for_input");
  }
  await writeFile(source, text);
  const goesOn = await call("submitLocalWorkflowUserInput", id, runId, answer);
  // Another question id shows that the run accepted the answer and went on to its next question.
  assert.notEqual(goesOn.runRecord!.pendingUserInput!.requestId, answer.requestId);
});

test("a question can be given up", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id } = await openExample(application, "treasure");
  const { runRecord } = await call("runLocalProject", id, []);
  const { requestId } = runRecord!.pendingUserInput!;
  const givenUp = await call("cancelLocalWorkflowUserInput", id, runRecord!.runId, { requestId });
  const { status, exitCode, stderr } = givenUp.runRecord;
  // No process ends here, so the exit code 130 and the text come from the cancelled record itself.
  assert.deepEqual([status, exitCode, stderr], ["aborted", 130, "user_cancelled"]);
});

test("a run is cancelled while it is prepared, while it goes on, and when the user quits", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  // The output begins like JSON but isn't, and must still arrive as plain output. The pause of a
  // minute ends as soon as the run is aborted, and the catch lets the program finish by itself
  // then.
  const { id } = await openNewProject(
    application,
    `console.log("{ waiting");
    const { setTimeout: pause } = await import("node:timers/promises");
    await pause(60_000, undefined, { signal: context.abortSignal }).catch(() => {});`,
  );

  // Not awaited, so the cancellation arrives while the run is still being prepared.
  const prepared = call("runLocalProject", id, [], { requestId: "early" });
  assert.deepEqual(await call("cancelOrvantaCli", "early"), { cancelled: true });
  // Without a process there is no output, no report and no record; 130 stands for the missing exit
  // code.
  const never = { exitCode: 130, stdout: "", stderr: "user_cancelled", report: null };
  assert.deepEqual(await prepared, { ...never, cancelled: true });
  // Such a run leaves nothing in the store either.
  assert.deepEqual(await call("listLocalRunRecords", id), []);

  // The promise is wrapped in an object because an async function that returned it bare would wait
  // for the run to end, and nothing could be cancelled in between.
  const start = async (requestId: string) => {
    const run = call("runLocalProject", id, [], { requestId });
    await untilHeard(application, run, (heard) => heard.requestId === requestId);
    return { run };
  };
  const { run } = await start("cancelled");
  await call("cancelOrvantaCli", "cancelled");
  const { runRecord, ...result } = await run;
  assert.deepEqual([result.cancelled, result.stdout], [true, "{ waiting"]);
  // The process may have written errors of its own, so only the last line is fixed.
  assert.match(result.stderr, /(^|\n)user_cancelled$/);
  // An aborted run is never stored with exit code 0: if the process ended with 0, the record has
  // 1, otherwise the code of the process.
  assert.deepEqual([runRecord!.status, runRecord!.exitCode], ["aborted", result.exitCode || 1]);

  const last = await start("quit");
  // Restarts while the program is still in its pause; the promise of the run must settle all the
  // same.
  const next = await application.restart();
  const { runId } = (await last.run).runRecord!;
  const kept = await next.call("getLocalRunRecord", id, runId);
  // The run was ended and stored as aborted on quitting, so it isn't marked as interrupted.
  assert.deepEqual([kept!.status, kept!.interrupted], ["aborted", undefined]);
  await next.shell.quit();
  // SQLite removes its write-ahead log when the last connection to the database closes, so a file
  // that is left shows one still open.
  const log = path.join(application.home, "user-data", "orvanta.sqlite-wal");
  assert.equal(existsSync(log), false, "a database that is closed everywhere has none");
});

test("a run process knows the page's language, the sign-in and the project's own places", async (t) => {
  const application = await startTestApplication(t, { ORVANTA_SERVER_URL: "https://other" });
  const { call, home } = application;
  // The text after the JSON, on the same line, keeps the line from being taken for a report, so it
  // stays in stdout.
  const { id, folderPath } = await openNewProject(
    application,
    `console.log(JSON.stringify({ lengths: args.map(({ length }) => length), ...process.env }), "is no report");
    process.exit(7);`,
  );
  // OWN must reach the process, but the platform given here must lose to the host's own "desktop".
  await writeFile(path.join(folderPath, ".env"), "OWN=1\nWORKFLOW_RUNTIME_PLATFORM=web\n");
  // The connection that the user has set must win over the server address that the application was
  // started with.
  const connection = { mode: "remote", serverUrl: "https://server", apiKey: "key" } as const;
  await call("setConnectionInfo", connection);
  // No system takes an argument of this length.
  const args = ["--x", "é".repeat(1_000_000)];
  const { exitCode, stdout, report, runRecord } = await call("runLocalProject", id, args, {
    runtimeLocale: "en_US",
    toolPermissionPolicies: {},
  });
  // Only a part is compared, as the process has many more variables. The lengths show that both
  // args arrived whole, 3 and 1,000,000 characters, and the locale "en_US" has become "en".
  assert.partialDeepStrictEqual(JSON.parse(stdout.replace("is no report", "")), {
    lengths: [3, 1_000_000],
    OWN: "1",
    ORVANTA_LOCALE: "en",
    WORKFLOW_RUNTIME_LOCALE: "en",
    WORKFLOW_RUNTIME_PLATFORM: "desktop",
    ORVANTA_SERVER_URL: "https://server",
    ORVANTA_SERVER_ADMIN_KEY: "key",
    ORVANTA_DESKTOP_CONFIG_DIR: path.join(home, "user-data"),
    WORKFLOW_FILE_STORE_DIR: path.join(home, "user-data", "workflow-files"),
  });
  // It died without a report.
  assert.deepEqual([exitCode, report, runRecord!.status], [7, null, "failed"]);
});

test("runs find what they have stored after their project has moved, and got an id", async (t) => {
  const application = await startTestApplication(t);
  const { call, shell } = application;
  // Each run raises a counter in both stores by one. A missing value counts as 0, so the first run
  // prints 1 twice.
  let { id, folderPath } = await openNewProject(
    application,
    `const count = (n) => Number(n ?? 0) + 1;
    const values = [context.kv.workflow, context.persistentValue.workflow];
    for (const each of values) console.log(await each.updateValue("runs", count));`,
  );
  const run = async () => {
    const { stdout, runRecord } = await call("runLocalProject", id, []);
    // As long as its process is there, Windows keeps the folder where it is.
    await call("getLocalRunLogs", id, runRecord!.runId);
    // The two values come on lines of their own; joined by a space they read "1 1".
    return stdout.split(/\s+/).join(" ").trim();
  };
  assert.equal(await run(), "1 1");
  // Were the stored values tied to the folder's path, the run after the move would print "1 1"
  // again and not "2 2".
  await rename(folderPath, `${folderPath}-moved`);
  // The folder that the import gets as the user's choice.
  shell.picks.push([`${folderPath}-moved`]);
  ({ id, folderPath } = (await call("importLocalProjectFolder"))!.project);
  assert.equal(await run(), "2 2");
  // The id is written into package.json while the test goes on with the project id it had. The
  // counters must go on to 3 nonetheless.
  await updatePackageJson(folderPath, (packageJson) => ({ ...packageJson, id: randomUUID() }));
  assert.equal(await run(), "3 3");
});

test("a run whose process dies keeps its one place, and what it had said", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  // The output is sent first. The promise never settles, so the workflow can't finish before the
  // timer ends the process with code 7.
  const { id } = await openNewProject(
    application,
    `await workflow.runNode(workflow.createOutputNode({ name: "say" }), "So far", context);
    setTimeout(() => process.exit(7), 100);
    await new Promise(() => {});`,
  );
  // The process gave no report, so the answer has none. The record has one all the same, with the
  // output heard so far and the exit code as the reason.
  const { report, runRecord } = await call("runLocalProject", id, []);
  assert.deepEqual([report, runRecord!.status], [null, "failed"]);
  assert.match(JSON.stringify(runRecord!.report!.outputs), /So far/);
  assert.match(JSON.stringify(runRecord!.report!.result), /ended without a report \(exit code 7\)/);
  // The run must stand in the list once, under the id in its record, and not a second time under
  // the pending one.
  const runs = await call("listLocalRunRecords", id);
  assert.deepEqual(
    runs.map(({ runId }) => runId),
    [runRecord!.runId],
  );
});

test("a report is found though something that the run has left behind goes on printing", async (t) => {
  const application = await startTestApplication(t);
  // The child inherits the output of the run and prints "{}" every 10 ms, also after the run has
  // ended. Waiting for its first error output makes sure that it has begun. Neither its lines nor
  // the output that stays open may hide the report.
  const { id } = await openNewProject(
    application,
    `const { spawn } = await import("node:child_process");
    const { once } = await import("node:events");
    const log = 'console.log("{}"); console.error(); setInterval(() => console.log("{}"), 10)';
    const server = spawn(process.execPath, ["-e", log], { stdio: ["ignore", "inherit", "pipe"] });
    await once(server.stderr, "data");`,
  );
  const { report } = await application.call("runLocalProject", id, []);
  assert.equal(report?.status, "success");
});

test("a run that is deleted while its process waits for a last answer doesn't come back", async (t) => {
  const application = await startTestApplication(t);
  const { call, host } = application;
  // Holds back the server's reply until the test has deleted one of the runs.
  const end = Promise.withResolvers<void>();
  const server = createServer(
    (_request, response) => void end.promise.then(() => response.destroy()),
  );
  await once(server.listen(0, "127.0.0.1"), "listening");
  t.after(() => server.close().closeAllConnections());
  const { port } = server.address() as AddressInfo;
  // The open request keeps the process alive after the workflow has ended, and its failure prints
  // "No answer." as late error output. The printed object has the run's id and an end time like a
  // report, but must not be taken for one.
  const { id } = await openNewProject(
    application,
    `fetch("http://127.0.0.1:${port}").catch(() => console.error("No answer."));
    const { runId } = context;
    console.log(JSON.stringify({ runId, endedAt: new Date() }, null, 2));
    await new Promise((resolve) => setTimeout(resolve, 100));`,
  );
  // The second run starts only when the first has answered. Both processes still wait for the
  // server then.
  const [deleted, kept] = [
    await call("runLocalProject", id, []),
    await call("runLocalProject", id, []),
  ].map(({ runRecord }) => runRecord!.runId) as [string, string];
  // A project counts as running only until its runs have answered, not until their processes are
  // gone.
  assert.equal(host.toolRequests.isProjectRunning(id), false);
  await call("deleteLocalRunRecord", id, deleted);
  // Now both requests fail and both processes write their last line, one of them for a run that is
  // deleted.
  end.resolve();
  assert.equal(await call("getLocalRunLogs", id, deleted), null);
  // For the run that was kept, the late line is added to its logs.
  assert.equal((await call("getLocalRunLogs", id, kept))!.stderr, "No answer.\n");
  const runs = await call("listLocalRunRecords", id);
  assert.deepEqual(
    runs.map(({ runId, status }) => [runId, status]),
    [[kept, "success"]],
  );
});

test("the next message of a conversation finds free what the program has left open for the last one", async (t) => {
  const application = await startTestApplication(t);
  // Listening on port 0 lets the system choose a free port. It is closed again, so that the
  // programs can use the same number.
  const server = createServer();
  await once(server.listen(0), "listening");
  const { port } = server.address() as AddressInfo;
  await once(server.close(), "close");
  const { id } = await openNewProject(
    application,
    `const { once } = await import("node:events");
    const { createServer } = await import("node:http");
    await once(createServer().listen(${port}), "listening");`,
  );
  // The program never closes its server. If the first process still held the port, the second run
  // would fail to listen on it.
  for (const message of ["first", "next"]) {
    const options = { conversationId: "talk" };
    const { runRecord } = await application.call("runLocalProject", id, [message], options);
    assert.equal(runRecord!.status, "success", message);
  }
});

test("a run that has succeeded when the user quits stays a success", async (t) => {
  const application = await startTestApplication(t);
  const { id } = await openNewProject(application, "");
  const run = application.call("runLocalProject", id, []);
  // Quits as soon as the success is heard, when the process may not have ended yet. A cancellation
  // at this point must not turn the success into "aborted".
  await untilHeard(application, run, ({ event }) => event.type === "workflow_succeeded");
  await application.shell.quit();
  assert.equal((await run).runRecord!.status, "success");
});
