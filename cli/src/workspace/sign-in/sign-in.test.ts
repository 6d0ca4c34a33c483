/*
 * Tests the sign-in at three levels: the whole command in its own process against a recording
 * server, the choice of the opener's command line, and the polling loop with its pauses replaced.
 * The first test goes on from login to status and logout in one folder, so its steps depend on
 * their order. The last one patches a built-in module, which has to be put back afterwards.
 */
import assert from "node:assert/strict";
import { chmodSync, existsSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import path from "node:path";
import { test } from "node:test";
import timers from "node:timers/promises";
import { createFolder, orvanta } from "../../../orvanta-process.testing.ts";
import { startRecordingServer } from "../../../recording-server.testing.ts";
import { createOpenCommand } from "./browser.ts";
import { waitForDeviceToken } from "./login.ts";

/**
 * The expiry is no date, so the deadline is NaN and polling ends only with an answer. The interval
 * of 0 brings the smallest pauses into play.
 */
const FLOW = {
  deviceCode: "device",
  userCode: "ABCD",
  verificationUri: "http://page.example/",
  intervalSeconds: 0,
  expiresAt: "never",
};

/** The opener is left alone, so it may be done later. */
async function waitForText(file: string, text: string): Promise<void> {
  const read = () => (existsSync(file) ? readFileSync(file, "utf8") : "");
  // Gives up after about five seconds. The whole text is compared because the shell creates the
  // file before it writes into it.
  for (let tries = 0; tries < 500 && read() !== text; tries += 1) await timers.setTimeout(10);
  assert.equal(read(), text);
}

test("the key is saved for the user alone, and printed nowhere", async (t) => {
  const folder = createFolder(t);
  const opened = path.join(folder, "opened");
  // Stands in for the system's opener and records the address it was given. It is found because
  // its folder comes first in PATH below.
  writeFileSync(path.join(folder, "xdg-open"), `#!/bin/sh\necho "$1" > ${opened}\n`);
  chmodSync(path.join(folder, "xdg-open"), 0o755);
  const user = { userId: "u", email: "u@example.com", displayName: " U ", team: "blue" };
  const apiKey = { prefix: "secr", expiresAt: "2030-01-01T00:00:00.000Z" };
  // The null expiry makes the command fall back on the one inside apiKey, which the expected data
  // then shows.
  const server = await startRecordingServer(t, ({ line }) => ({
    errCode: 0,
    errMessage: "",
    data: line.endsWith("/start")
      ? FLOW
      : { accessToken: "secret-key", expiresAt: null, apiKey, user },
  }));
  const { ORVANTA_SERVER_URL: serverUrl } = server.env;
  const env = { ORVANTA_CLI_AUTH_DIR: folder, PATH: `${folder}:/bin` };

  const login = await orvanta(["workspace", "login", "--server", serverUrl], { env });
  assert.equal(
    login.stderr,
    "Open the verification page to approve this login:\nhttp://page.example/\nUser code: ABCD\n",
  );
  const data = { loggedIn: true, serverUrl, user, expiresAt: apiKey.expiresAt };
  assert.deepEqual(JSON.parse(login.stdout).data, { ...data, apiKeyPrefix: "secr" });
  assert.ok(server.requests.every(({ headers }) => headers.authorization === undefined));
  // Only here does the command look for xdg-open under a name that the script is sure to answer.
  if (process.platform === "linux") await waitForText(opened, "http://page.example/\n");

  const file = path.join(folder, "workflow-auth.json");
  assert.equal(JSON.parse(readFileSync(file, "utf8")).apiKey, "secret-key");
  if (process.platform !== "win32") assert.equal(statSync(file).mode & 0o777, 0o600);
  const status = await orvanta(["workspace", "status"], { env });
  // The saved user differs from the printed one: the team is gone and the name is trimmed.
  assert.deepEqual(JSON.parse(status.stdout).data, {
    ...data,
    user: { userId: "u", email: "u@example.com", displayName: "U" },
    expiringSoon: false,
    source: "device_flow",
  });
  assert.doesNotMatch(login.stdout + status.stdout, /secret-key/);

  await orvanta(["workspace", "logout"], { env });
  assert.equal(existsSync(file), false);
});

test("only web pages are opened, and nothing in their address is run", () => {
  const url = "http://a/?b&c%20d";
  assert.deepEqual(createOpenCommand("darwin", url), ["open", url]);
  assert.deepEqual(createOpenCommand("linux", url), ["xdg-open", url]);
  // Each & and % gets a caret in front, which keeps cmd from splitting the line or expanding a
  // variable.
  const escaped = "http://a/?b^&c^%20d";
  assert.deepEqual(createOpenCommand("win32", url), ["cmd", "/c", "start", "", escaped]);
  // The first has another protocol; the others don't parse as addresses at all.
  for (const address of ["file:///etc/passwd", "calc.exe", "-h", ""]) {
    assert.deepEqual(createOpenCommand("linux", address), []);
  }
});

test("the wait for the key follows the server's pace", async (t) => {
  const refuse = (errMessage: string, data?: unknown) => ({ errCode: 428, errMessage, data });
  const answers = [
    refuse("authorization_pending"),
    refuse("slow_down", { retryAfterSeconds: 12 }),
    refuse("slow_down", { retryAfterSeconds: "12" }),
    refuse("authorization_pending"),
    refuse("access_denied"),
  ];
  // The answers are given out by request number, so their order is the order of the polls.
  const { env } = await startRecordingServer(t, (_, index) => answers[index]);
  const connection = { server: env.ORVANTA_SERVER_URL, token: "" };
  const waits: number[] = [];
  t.mock.method(
    timers,
    "setTimeout",
    async (milliseconds: number) => void waits.push(milliseconds),
  );
  // The mock changes the module's default object; this carries it over to the named import that
  // login.ts uses.
  syncBuiltinESMExports();
  // The second sync must follow the restore, or the named import would keep the mock.
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  const refused = await waitForDeviceToken(connection, FLOW);
  assert.equal(refused.errMessage, "access_denied");
  // Pending with interval 0 waits 1 second, the number 12 is taken as it is, the text "12" falls
  // back to 5 seconds, and the refusal ends the loop without a pause.
  assert.deepEqual(waits, [1000, 12_000, 5000, 1000]);
  // The deadline has passed before the first look, so no request is sent.
  const expired = await waitForDeviceToken(connection, { ...FLOW, expiresAt: "2020-01-01" });
  assert.deepEqual(expired, { errCode: 409, errMessage: "expired_token" });
});
