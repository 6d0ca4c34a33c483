/*
 * Checks how a command line is split into command, positionals and options, where the server and
 * the key come from, and which combinations are refused. The tests share `process.env`, so each
 * starts with a folder of its own for the sign-in and without the server and key variables. That
 * works because they run one after another; run concurrently, they would overwrite each other's
 * settings.
 */
import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { writeCliAuthConfig } from "@orvanta/shared/auth-config";
import { initI18n } from "@orvanta/shared/i18n";
import { createFolder } from "../../orvanta-process.testing.ts";
import { parseArgs } from "./arguments.ts";

// The refusals below are matched against the English messages.
initI18n({ preference: "en" });

beforeEach((t) => {
  process.env["ORVANTA_CLI_AUTH_DIR"] = createFolder(t as never);
  delete process.env["ORVANTA_SERVER_URL"];
  delete process.env["ORVANTA_SERVER_ADMIN_KEY"];
});

/**
 * Splits at every single space, so no argument in these lines can contain one.
 */
const parse = (line: string) => parseArgs(line.split(" "));

test("options are taken out of the words that belong to the command", () => {
  const { command, positional, options } = parse(
    "run demo --target draft --verbose 3 --desktop-platforms -- --target x",
  );
  assert.equal(command, "run");
  // An unknown option stays in place together with its "3", and "--desktop-platforms" is unknown
  // because names are compared whole. Behind "--", which is itself dropped, "--target" is an
  // ordinary word.
  assert.deepEqual(positional, ["demo", "--verbose", "3", "--desktop-platforms", "--target", "x"]);
  assert.equal(options.target, "draft");

  const platforms =
    "--desktop-platform windows --desktop-platform macos --desktop-platform windows";
  const upload = parse(`upload demo ${platforms} --path a --path b --dependency x=y`).options;
  // The second "windows" is ignored, and the order is that of the first mentions.
  assert.deepEqual(upload.desktopPlatforms, ["windows", "macos"]);
  // A repeated `--path` keeps its last value, while `--dependency` collects them.
  assert.deepEqual([upload.path, upload.dependencies], ["b", ["x=y"]]);
  // An option takes the next argument as its value even when that looks like an option.
  assert.equal(parse("status --server --token").options.server, "--token");
  assert.equal(parse("--server http://a login").command, "--server");
});

test("server and key come from the option, the environment, the sign-in, in this order", async () => {
  const connection = (line = "status") => {
    const { server, token } = parse(line).options;
    return [server, token];
  };
  assert.deepEqual(connection(), ["http://127.0.0.1:7125", ""]);
  await writeCliAuthConfig({ serverUrl: "http://saved", apiKey: "saved" }, process.env);
  assert.deepEqual(connection(), ["http://saved", "saved"]);
  assert.deepEqual(connection("status --server http://given"), ["http://given", "saved"]);
  // An empty variable still counts as present, since `??` passes over undefined only; the saved
  // server therefore doesn't replace it.
  process.env["ORVANTA_SERVER_URL"] = "";
  process.env["ORVANTA_SERVER_ADMIN_KEY"] = "set";
  assert.deepEqual(connection(), ["", "set"]);
});

test("the saved key stays away from another server that a project's .env names", async () => {
  await writeCliAuthConfig({ serverUrl: "http://saved", apiKey: "saved" }, process.env);
  const readToken = (line: string, envFileServer: string) => {
    // The server itself is read from the variable; the second argument of `parseArgs` only decides
    // whether the saved key may go along.
    process.env["ORVANTA_SERVER_URL"] = envFileServer;
    return parseArgs(line.split(" "), envFileServer).options.token;
  };
  assert.equal(readToken("upload demo", "http://other"), "");
  // Origins are compared, not texts, so the trailing slash makes no difference.
  assert.equal(readToken("upload demo", "http://saved/"), "saved");
  // A server given on the command line skips the comparison, whatever the `.env` file names.
  assert.equal(readToken("upload demo --server http://saved", "http://other"), "saved");
  process.env["ORVANTA_SERVER_ADMIN_KEY"] = "set";
  // A key from the environment is taken before the saved one is considered, so nothing is
  // withheld.
  assert.equal(readToken("upload demo", "http://other"), "set");
});

test("what can't go together is refused, in a fixed order", () => {
  // Several lines break more than one rule, and the pattern names the one that must be reported
  // first. A bad value or `--version` is refused while the arguments are still being read, before
  // the combinations are checked.
  const refusals: [line: string, message: RegExp][] = [
    ["run demo --version 1", /^--version is no longer supported/],
    ["run demo --target", /^Missing value for --target\.$/],
    ["upload demo --server-runtime --no-server-runtime", /cannot be combined/],
    ["upload demo --desktop-platform linux", /^Unsupported --desktop-platform "linux"/],
    ["upload demo --source-mode zip", /^--source-mode must be/],
    ["upload demo --no-wait --release-log x --project-group", /^--no-wait cannot be combined/],
    ["help --no-wait --dependency a=b", /^--no-wait is only supported by upload/],
    ["upload demo --no-wait --grant-data-access a", /^--no-wait is not supported by project-group/],
    ["run demo --dependency a=b --grant-data-access a", /^--dependency is only supported by/],
    ["pack demo --grant-data-access a --deployment d", /^--grant-data-access is only/],
    ["upload demo --deployment d --publish-group", /^--deployment is only supported by publish/],
    ["publish demo --publish-group --project-group", /^--publish-group is only supported by/],
    ["run demo --project-group --server-runtime", /^--project-group is only supported by/],
    ["run demo --source-mode bundled --desktop-platform macos", /^Execution target options are/],
    ["upload demo --source-mode bundled --desktop-platform macos", /require source mode/],
    ["publish --deployment d --path x", /^--deployment cannot be combined/],
    ["publish --deployment d --no-server-runtime", /^--deployment cannot be combined/],
  ];
  for (const [line, message] of refusals) assert.throws(() => parse(line), { message }, line);
  // These two pass by not throwing: close neighbours of refused lines that must stay allowed.
  parse("upload demo --source-mode source --desktop-platform macos --server-runtime");
  parse("publish --deployment d --target x");
});
