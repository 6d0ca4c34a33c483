import assert from "node:assert/strict";
import { suite, test } from "node:test";
import { createProject, orvanta } from "../orvanta-process.testing.ts";

suite("the command line", { concurrency: true }, () => {
  const none = { ORVANTA_LOCALE: undefined };
  const english = { ...none, LANG: "en_US.UTF-8" };
  const chinese = { ...none, LANG: "C.UTF-8" };

  test("help is printed in the language that was asked for", async () => {
    const cases: [args: string[], env: NodeJS.ProcessEnv][] = [
      [[], english],
      [["--help"], english],
      [["--locale", "en"], chinese],
      [["help", "--locale=en"], chinese],
      [["--locale", "en", "-h"], { ORVANTA_LOCALE: "fr" }],
      [["help"], { ...chinese, ORVANTA_LOCALE: " en " }],
    ];
    await Promise.all(
      cases.map(async ([args, env]) => {
        const { exitCode, stdout, stderr } = await orvanta(args, { env });
        assert.match(stdout, /Run a workflow locally\n[^]*workspace command details\.\n$/);
        assert.deepEqual([exitCode, stderr], [0, ""]);
      }),
    );
  });

  test("a command that is asked for its help does nothing else", async (t) => {
    const project = createProject(t, "console.log(args.join());");
    const local = /^Usage:\n.* run \[workflow-dir\]/;
    const workspace = /^Usage: .* workspace <command>/;
    const cases: [args: string[], answer: RegExp][] = [
      [["run", project, "--help"], local],
      [["json", "--help"], local],
      [["resolve-params", project, "--help"], local],
      [["workspace", "publish", ".", "--release-log", "--help"], workspace],
      [["workspace", "logout", "-h"], workspace],
      [["workspace", "run", "demo", "--help"], workspace],
      // What a script hands over may say it, too.
      [["run", project, "--say", "--help"], /^--say,--help\n$/],
      [["run", project, "--", "--help"], /^--help\n$/],
    ];
    await Promise.all(
      cases.map(async ([args, answer]) => {
        const { exitCode, stdout, stderr } = await orvanta(args);
        assert.match(stdout, answer, args.join(" "));
        assert.deepEqual([exitCode, stderr], [0, ""]);
      }),
    );
  });

  test("a wrong command line gets one line and exit code 1", async () => {
    const cases: [args: string[], env: NodeJS.ProcessEnv, line: string | RegExp][] = [
      [["fly"], english, "Unknown orvanta command: fly\n"],
      [["fly"], chinese, /^\P{ASCII}.*fly\n$/u],
      [["fly"], { ...english, LC_ALL: "zh_CN" }, /^\P{ASCII}.*fly\n$/u],
      [["help", "--locale"], english, "Missing value for --locale.\n"],
      [["--locale="], english, "Missing value for --locale.\n"],
      [["--locale", "en", "--locale"], english, "--locale may only be specified once.\n"],
      [["--locale", "EN"], english, 'Unsupported locale "EN". Expected "zh-CN" or "en".\n'],
      [[], { ...english, ORVANTA_LOCALE: "fr" }, /^Unsupported locale "fr"\. .*\n$/],
      [["run", ".", "--run-id"], english, "Missing value for --run-id.\n"],
      [["json", "--resolved-user-inputs-json", "x"], english, /^Unexpected token .*\n$/],
      // As a Node.js that is too old for the sources.
      [
        ["run", "a b"],
        { NODE_OPTIONS: "--no-strip-types" },
        /npx --prefix .+ orvanta run "a b"\n$/,
      ],
    ];
    await Promise.all(
      cases.map(async ([args, env, line]) => {
        const { exitCode, stdout, stderr } = await orvanta(args, { env });
        if (typeof line === "string") assert.equal(stderr, line);
        else assert.match(stderr, line);
        assert.deepEqual([exitCode, stdout], [1, ""]);
      }),
    );
  });
});
