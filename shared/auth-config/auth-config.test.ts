/*
 * Checks how a sign-in record is cleaned, where its file lies on each platform, when its key
 * counts as about to expire, and how the file is written, read and cleared. The first three tests
 * pass platform, variables and time in as values, so the machine's own play no part. The last one
 * works on a real file in a temporary folder, to which the override variable points.
 */
import assert from "node:assert/strict";
import { chmod, readdir, readFile, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  clearCliAuthConfig,
  isWorkflowAuthExpiringSoon,
  normalizePath,
  normalizeWorkflowAuthConfig,
  readCliAuthConfig,
  readCliAuthConfigSync,
  resolveOrvantaCliAuthDir,
  resolveOrvantaCliAuthFilePath,
  writeCliAuthConfig,
  type AuthEnvironment,
} from "./index.ts";

const EMPTY = { serverUrl: "", apiKey: "" };

test("a record from disk is reduced to what is valid", () => {
  // A blank `serverUrl` gives way to `remoteUrl`, while a usable `apiKey` wins over `token`. An
  // unknown source, a user that is no object and extra fields are dropped, yet an empty user
  // object becomes three empty strings.
  const cases: [stored: unknown, expected: object][] = [
    [null, EMPTY],
    [7, EMPTY],
    ["x", EMPTY],
    [[1], EMPTY],
    [
      { remoteUrl: " http://a ", token: " k " },
      { serverUrl: "http://a", apiKey: "k" },
    ],
    [
      { serverUrl: "  ", remoteUrl: "http://old", apiKey: "new", token: "old" },
      { serverUrl: "http://old", apiKey: "new" },
    ],
    [{ source: "cookie", user: "me", extra: 1 }, EMPTY],
    [
      { source: "manual", expiresAt: " 2030-01-01 ", user: {} },
      {
        ...EMPTY,
        source: "manual",
        expiresAt: "2030-01-01",
        user: { userId: "", email: "", displayName: "" },
      },
    ],
  ];
  for (const [stored, expected] of cases) {
    assert.deepEqual(normalizeWorkflowAuthConfig(stored), expected);
  }
});

test("the sign-in directory follows the override, then the platform", () => {
  // Windows without any variables gives a relative path, since an empty home is left out of the
  // join. Two slashes at the start survive on Windows only: on Linux `//a//b/` becomes `/a/b/`.
  const cases: [env: AuthEnvironment, directory: string][] = [
    [{ platform: "linux", HOME: "/h" }, "/h/.config/orvanta"],
    [{ platform: "linux", HOME: "/h", XDG_CONFIG_HOME: "/x/" }, "/x/orvanta"],
    [{ platform: "darwin", HOME: "/h" }, "/h/Library/Application Support/orvanta"],
    [{ platform: "win32", APPDATA: "c:\\Users\\\\me" }, "c:/Users/me/orvanta"],
    [{ platform: "win32" }, "AppData/Roaming/orvanta"],
    [{ platform: "win32", APPDATA: "\\\\srv\\home\\\\me" }, "//srv/home/me/orvanta"],
    [{ platform: "win32", ORVANTA_CLI_AUTH_DIR: "//srv/me" }, "//srv/me"],
    [{ platform: "linux", HOME: "/h", ORVANTA_CLI_AUTH_DIR: "  " }, "/h/.config/orvanta"],
    [{ platform: "linux", HOME: "/h", ORVANTA_CLI_AUTH_DIR: "//a//b/" }, "/a/b/"],
  ];
  for (const [env, directory] of cases) {
    assert.equal(resolveOrvantaCliAuthDir(env), directory);
  }
  const onServer = { platform: "win32", APPDATA: "//srv/me" };
  assert.equal(resolveOrvantaCliAuthFilePath(onServer), "//srv/me/orvanta/workflow-auth.json");
  assert.equal(normalizePath("C:\\\\a\\/b"), "C:/a/b");
});

test("a key expires soon from exactly three days before its end", () => {
  const now = Date.parse("2030-01-01T00:00:00.000Z");
  const expiringSoon = (expiresAt?: string) => isWorkflowAuthExpiringSoon(expiresAt, { now });
  // The difference is 259,200,000 ms, exactly the threshold, which still counts; one millisecond
  // more doesn't.
  assert.equal(expiringSoon("2030-01-04T00:00:00.000Z"), true);
  assert.equal(expiringSoon("2030-01-04T00:00:00.001Z"), false);
  // An expired key gives a negative difference, which is below the threshold too.
  assert.equal(expiringSoon("2029-01-01T00:00:00.000Z"), true);
  assert.equal(expiringSoon("soon"), false);
  assert.equal(expiringSoon(undefined), false);
});

test("the sign-in file is replaced whole and stays private", async (t) => {
  const directory = createTemporaryFolder(t);
  const env = { ORVANTA_CLI_AUTH_DIR: path.join(directory, "new", "folder") };
  const file = resolveOrvantaCliAuthFilePath(env);
  // Neither the folder nor the file exists yet, and reading doesn't create them.
  assert.deepEqual(await readCliAuthConfig(env), EMPTY);

  const config = { serverUrl: "http://server", apiKey: "secret", source: "device_flow" } as const;
  await writeCliAuthConfig({ serverUrl: "http://first", apiKey: "old" }, env);
  // Loosens the mode first, so that the next write has to bring a new file with its own mode
  // instead of filling the old one.
  await chmod(file, 0o644);
  await writeCliAuthConfig(config, env);
  // Windows doesn't keep these permission bits.
  if (process.platform !== "win32") assert.equal((await stat(file)).mode & 0o777, 0o600);
  assert.equal(await readFile(file, "utf8"), `${JSON.stringify(config, null, 2)}\n`);
  // No temporary file may be left beside it.
  assert.deepEqual(await readdir(path.dirname(file)), ["workflow-auth.json"]);
  assert.deepEqual(readCliAuthConfigSync(env), config);

  await writeFile(file, "{ broken");
  assert.deepEqual(readCliAuthConfigSync(env), EMPTY);
  await clearCliAuthConfig(env);
  // The second call finds no file and must still succeed.
  await clearCliAuthConfig(env);
  assert.deepEqual(await readdir(path.dirname(file)), []);
});
