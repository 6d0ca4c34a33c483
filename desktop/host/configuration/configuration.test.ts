/*
 * Checks how the saved file and the environment together make up the connection, and what later
 * changes leave in that file. The tests share one file in a temporary folder. Most steps go
 * through read, which replaces the file and then loads it as at a start; the rest write through
 * the module's own functions and look at the file or the changed record. The environment is passed
 * in as an object, so the variables of the real process play no part.
 */
import assert from "node:assert/strict";
import { readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { setReleaseChannel } from "./connection.ts";
import { buildConnectionInfo, readConfig, setConnection, writeConfig } from "./index.ts";

const folder = createTemporaryFolder({ after });
const file = path.join(folder, "orvanta-desktop.json");

const SIGNED_IN = { mode: "remote", auth: { serverUrl: "https://a", apiKey: "key" } };

/**
 * An undefined record means that there is no file. The old one is removed first, so nothing of an
 * earlier case is left.
 */
function read(saved: unknown, env: NodeJS.ProcessEnv = {}) {
  rmSync(file, { force: true });
  if (saved !== undefined) writeFileSync(file, JSON.stringify(saved));
  return readConfig({ userDataDirectory: folder, env, isPackaged: false });
}

test("the start-up record comes from the saved file, then from the environment", () => {
  // Each case lists only the fields it is about. A saved key wins over one from the environment,
  // yet a named ORVANTA_SERVER_URL replaces the saved address and keeps the key. The unknown
  // channel "beta" falls back to "stable", and a record without a mode counts as local.
  const cases: [saved: unknown, env: NodeJS.ProcessEnv, expected: object][] = [
    [
      undefined,
      {},
      { mode: "local", releaseChannel: "stable", auth: { serverUrl: "", apiKey: "" } },
    ],
    [
      undefined,
      { ORVANTA_SERVER_TOKEN: "t" },
      { mode: "remote", auth: { serverUrl: "", apiKey: "t", source: "manual" } },
    ],
    [
      SIGNED_IN,
      { ORVANTA_SERVER_ADMIN_KEY: "other" },
      { auth: { serverUrl: "https://a", apiKey: "key" } },
    ],
    [
      SIGNED_IN,
      { ORVANTA_SERVER_URL: "https://b" },
      { auth: { serverUrl: "https://b", apiKey: "key" } },
    ],
    [{ ...SIGNED_IN, releaseChannel: "beta" }, {}, { releaseChannel: "stable" }],
    [SIGNED_IN, { ORVANTA_DESKTOP_RELEASE_CHANNEL: "alpha" }, { releaseChannel: "alpha" }],
    [
      { remoteUrl: "https://old", token: "t" },
      {},
      { mode: "local", auth: { serverUrl: "https://old", apiKey: "t" } },
    ],
    ["no record", {}, { mode: "local", auth: { serverUrl: "", apiKey: "" } }],
  ];
  for (const [saved, env, expected] of cases) {
    assert.partialDeepStrictEqual(read(saved, env), expected);
  }
});

test("the saved sign-in is its owner's alone, also over an older file that all could read", () => {
  const config = read(SIGNED_IN);
  writeFileSync(file, "{}", { mode: 0o644 });
  writeConfig(folder, config);
  // On Windows the folder decides who may read it.
  if (process.platform !== "win32") assert.equal(statSync(file).mode & 0o777, 0o600);
  assert.equal(
    readFileSync(file, "utf8"),
    JSON.stringify({ mode: "remote", releaseChannel: "stable", auth: SIGNED_IN.auth }, null, 2),
  );
});

test("the page gets no key in local mode, and going local forgets the sign-in", () => {
  const context = { env: {}, isPackaged: false, desktopVersion: "1.0.0" };
  // This record has no mode, so it is local although it holds the key "t". The page gets the
  // address, but an empty key.
  const old = read({ remoteUrl: "https://old", token: "t" });
  assert.deepEqual(buildConnectionInfo(context, old), {
    mode: "local",
    releaseChannel: "stable",
    serverUrl: "https://old",
    apiKey: "",
    desktopVersion: "1.0.0",
  });
  const config = read(SIGNED_IN);
  setConnection(folder, config, { mode: "local" });
  // The record is changed in place, so the same object shows the change without being read again.
  assert.deepEqual(config.auth, { serverUrl: "", apiKey: "" });
  // The argument is evaluated before read removes the file, so this loads what setConnection
  // saved.
  assert.deepEqual(read(JSON.parse(readFileSync(file, "utf8"))).auth, config.auth);
});

test("whoever names another server starts signed out there, and in again with the first", () => {
  const name = (url: string) => ({ ORVANTA_DESKTOP_DEFAULT_SERVER_URL: url });
  const signedOut = {
    mode: "local",
    releaseChannel: "stable",
    auth: { serverUrl: "", apiKey: "" },
  };
  const elsewhere = read(SIGNED_IN, name("https://b"));
  assert.deepEqual(elsewhere, signedOut);
  // Only host names are compared: "a" equals "a" in spite of the other scheme and port, so the key
  // stays.
  assert.equal(read(SIGNED_IN, name("http://a:8080")).auth.apiKey, "key");
  // With ORVANTA_SERVER_URL set, the default server no longer decides whether the sign-in counts;
  // the key goes along to that address.
  const chosen = { ...name("https://b"), ORVANTA_SERVER_URL: "https://c" };
  assert.deepEqual(read(SIGNED_IN, chosen).auth, { serverUrl: "https://c", apiKey: "key" });

  const context = { userDataDirectory: folder, env: name("https://b"), isPackaged: false };
  // The record in memory is local, while the file still holds the sign-in from the last read.
  // Saving must merge the file over the record, or the key would be lost here.
  setReleaseChannel(context, elsewhere, "alpha");
  const back = readConfig({ ...context, env: name("https://a") });
  assert.deepEqual(back, { ...SIGNED_IN, releaseChannel: "alpha" });
});
