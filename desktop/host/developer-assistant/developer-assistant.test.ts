/*
 * Drives the assistant through the calls of a started application and reads its answers from the
 * run reports. Each test starts its own application with a board and a plain folder as possible
 * targets. The temporary directory is listed along the way: a workspace folder there shows that a
 * run is under way, and none may be left once it has ended, waits for input or was refused.
 */
import assert from "node:assert/strict";
import { mkdir, readdir } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { after, test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { updatePackageJson } from "@orvanta/shared/project-files";
import { openExample, openNewProject, startTestApplication } from "@orvanta/testing/application";
import { BUILTIN_SOURCES } from "@orvanta/testing/builtin-projects";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import type { LocalRunRequestOptions } from "../runs/index.ts";

// Nobody else's files are in the way.
process.env["TMPDIR"] = createTemporaryFolder({ after });

/** The real application with a small assistant that tells what it finds, and does what it is told. */
async function startWithAssistant(t: TestContext) {
  const application = await startTestApplication(t, {
    WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT: BUILTIN_SOURCES,
  });
  const { home, shell, call } = application;
  const projects = await call("listLocalProjects");
  const assistant = projects.find(({ builtinId }) => builtinId === "developer-assistant")!;
  const board = await openExample(application, "styled-board");
  const notes = path.join(home, "notes");
  await mkdir(notes);
  // The choice is queued before the call that asks for a directory.
  shell.picks.push([notes]);
  const opened = await call("openLocalWorkspaceDirectory");
  assert.ok(opened?.kind === "folder");
  return {
    ...application,
    projects,
    assistant,
    onBoard: { assistantTarget: { kind: "project", projectId: board.id } },
    onFolder: { assistantTarget: { kind: "folder", folderId: opened.result.folder.id } },
    // The project defaults to the assistant; only the test of refusals names another one.
    run: (message: string, options: LocalRunRequestOptions, projectId = assistant.id) =>
      call("runLocalProject", projectId, ["--message", message], options),
    /** What tells runs which folders they may reach. */
    listWorkspaces: async () =>
      (await readdir(tmpdir())).filter((name) => name.startsWith("workflow-assistant-workspace-")),
  } as const;
}

const readAnswer = ({ report }: { report: any }): string =>
  report.result.data.output.items[0].content;

test("the assistant works on what it is given, and configures boards alone", async (t) => {
  const { call, run, onBoard, onFolder, events, listWorkspaces } = await startWithAssistant(t);
  // The dot doesn't match a line break, so kanban.json must stand in the line right after the
  // blank one.
  assert.match(
    readAnswer(await run("hello", onBoard)),
    /^- styled-board \(primary, 0\)\n\n.*kanban\.json/,
  );
  assert.match(readAnswer(await run("hello", onFolder)), /^- notes \(primary, 0\)\n/);

  // The accent is given as "蓝色" and comes back as "#2563eb", so the test also covers the
  // conversion of values.
  const create = 'kanban.configuration.create {"values":{"accent":"蓝色"}}';
  const answer = readAnswer(await run(create, onBoard));
  // The answer wraps its JSON in a Markdown fence; both the opening and the closing marks are
  // removed before parsing.
  const { value } = JSON.parse(answer.replaceAll(/```(json)?/g, ""));
  assert.equal(value.configurations[1].params.accent, "#2563eb");
  const [heard] = events("onKanbanConfigurationStateChanged");
  assert.equal(heard?.activeConfigurationId, value.createdConfigurationId);

  const none = "Here I have no configurations to change.";
  assert.equal(readAnswer(await run(create, onFolder)), none);
  // With this tool switched off, the assistant answers for a board just as it does for a folder.
  const toolPermissionPolicies = { "workflow-host_host_project_configuration": { enabled: false } };
  assert.equal(readAnswer(await run(create, { ...onBoard, toolPermissionPolicies })), none);

  // Not awaited, as the run has to be cancelled while it is going on. The request id "1" is what
  // the cancelling call refers to.
  const cancelled = run("hello", { ...onBoard, requestId: "1" });
  // Waits until the run has made its workspace folder, so that the cancelling meets a run that has
  // really begun.
  while ((await listWorkspaces()).length === 0) await pause(1);
  await call("cancelOrvantaCli", "1");
  // A cancelled run resolves with a mark; it does not reject.
  assert.equal((await cancelled).cancelled, true);
  assert.deepEqual(await listWorkspaces(), []);
});

test("a run that goes on after an answer finds its target again, and the host anew", async (t) => {
  const { call, run, assistant, onBoard, listWorkspaces } = await startWithAssistant(t);
  const { runRecord } = await run("ask", onBoard);
  assert.equal(runRecord!.status, "waiting_for_input");
  // While the run waits for an answer it holds no workspace folder, so going on needs a new one.
  assert.deepEqual(await listWorkspaces(), []);

  // The answer names no target. The run has to find it in its own record, which is checked below.
  const answer = { requestId: "go-on", executionRequestId: "2", values: { answer: "yes" } };
  const ended = await call("submitLocalWorkflowUserInput", assistant.id, runRecord!.runId, answer);
  // The match ends at the last hexadecimal digit before a space, so a full stop after the address
  // is left out.
  const [address] = /http:[^ ]*[0-9a-f]/.exec(readAnswer(ended))!;
  // Node's fetch rejects with this message when no connection comes about: the host no longer
  // listens once the run has ended.
  await assert.rejects(fetch(address), { message: "fetch failed" });
  assert.deepEqual(ended.runRecord!.external?.assistantTarget, onBoard.assistantTarget);
  assert.deepEqual(await listWorkspaces(), []);
});

test("a project that gets an id while the assistant works on it is found again", async (t) => {
  const application = await startWithAssistant(t);
  const { call, run, listWorkspaces } = application;
  const project = await openNewProject(application, "");
  // Started with the id that the project has now, and left running while that id changes.
  const ended = run("hello", { assistantTarget: { kind: "project", projectId: project.id } });
  while ((await listWorkspaces()).length === 0) await pause(1);
  const projectId = crypto.randomUUID();
  await updatePackageJson(project.folderPath, (packageJson) => ({ ...packageJson, id: projectId }));
  // Listing the projects lets the application notice the new id before the run ends.
  await call("listLocalProjects");
  const { external } = (await ended).runRecord!;
  // The record must hold the new id, not the one that the run was started with.
  assert.deepEqual(external?.assistantTarget, { kind: "project", projectId });
});

test("only the assistant gets a target, and only what belongs to the user can be one", async (t) => {
  const { projects, run, onBoard, listWorkspaces } = await startWithAssistant(t);
  const chat = projects.find(({ builtinId }) => builtinId === "conversation")!;
  const needsTarget = "小助手需要一个本地目标工作区。";
  // The options are typed loosely so that malformed ones can be sent. A blank id counts as no
  // target, and spaces around an id are ignored: the padded id of the chat is still recognised as
  // a built-in project.
  const refusals: [options: object, message: string, projectId?: string][] = [
    [onBoard, "Only the developer assistant accepts a target workspace.", chat.id],
    [{}, needsTarget],
    [{ assistantTargetProjectId: " " }, needsTarget],
    [
      { assistantTargetProjectId: ` ${chat.id} ` },
      "小助手只能修改用户本地项目或已注册的普通文件夹，不能以其它内置项目为目标。",
    ],
    [{ assistantTarget: { kind: "project" } }, "Local workspace target is invalid."],
  ];
  for (const [options, message, projectId] of refusals) {
    // Where a case names no project, undefined selects the default, the assistant.
    await assert.rejects(run("hello", options, projectId), { message });
  }
  assert.deepEqual(await listWorkspaces(), []);
});
