/*
 * Drives openLocalShell with real sh shells from a test store. In both tests hold keeps the answer
 * of createTerminalSession back until release is called, so that a close or some output comes
 * before the session id is known.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { openLocalShell } from "./local-shell.ts";

test("a start that was given up ends its shell, unless a later one has got it", async (t) => {
  if (process.platform === "win32") return t.skip("what is typed here is for sh");
  const { application, calls, hold } = await startTestStore(t, { SHELL: "/bin/sh" });
  const { id: projectId, folderPath } = await openNewProject(application, "");
  const place = { target: { kind: "project", projectId } as const, folderPath };
  const told: string[] = [];
  const open = (name: string) =>
    openLocalShell(
      place,
      { columns: 80, rows: 24 },
      {
        onReady: () => told.push(`${name} ready`),
        onOutput: async (text) => void told.push(text),
        onExit: () => told.push(`${name} exit`),
        onLost: () => {},
        onFailure: (message) => told.push(message),
      },
    );
  const hear = async (text: string) => {
    // Joined without a separator, since a word may come split over two outputs.
    while (!told.join("").includes(text)) await pause(10);
  };

  const release = hold("createTerminalSession");
  // Without a session id this close can kill nothing. When the answer comes, the second opening
  // already has the folder's entry, so the shell is spared.
  open("first").close();
  const second = open("second");
  release();
  await hear("second ready");
  // The shell drops the two quotes, so "alive" stands only in what the command prints, not in the
  // echo of the typed line.
  second.write("echo al''ive\r");
  await hear("alive");
  assert.ok(!calls.includes("killTerminal"));
  second.close();

  // Nobody asks for the folder after this one, so its late answer leads to a kill. With the one
  // from second.close() that makes two.
  open("third").close();
  while (calls.filter((call) => call === "killTerminal").length < 2) await pause(10);
  assert.ok(!told.includes("third ready"));
});

test("what a new shell says before the page knows of it is not lost", async (t) => {
  if (process.platform === "win32") return t.skip("what is typed here is for sh");
  const { application, hold } = await startTestStore(t, { SHELL: "/bin/sh", PS1: "ready> " });
  const { id: projectId, folderPath } = await openNewProject(application, "");
  const hasSpoken = new Promise((resolve) => window.orvantaDesktop.onTerminalData(resolve));
  const release = hold("createTerminalSession");
  const said = new Promise<string>((resolve, reject) => {
    const shell = openLocalShell(
      { target: { kind: "project", projectId }, folderPath },
      { columns: 80, rows: 24 },
      {
        onReady: () => {},
        onOutput: async (text) => resolve(text),
        onExit: reject,
        onLost: reject,
        onFailure: reject,
      },
    );
    t.after(() => shell.close());
  });
  // The shell has spoken while the answer is still held, so its prompt has to come through the
  // early list.
  await hasSpoken;
  release();
  assert.match(await said, /ready> /);
});
