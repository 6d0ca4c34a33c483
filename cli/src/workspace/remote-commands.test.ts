/*
 * Runs the real command against a server that records its requests and gives prepared answers.
 * This lets the tests check both directions: the method, path, headers and body that were sent,
 * and the exit code and output that the answer led to. The environment that the server helper
 * returns points the command at that server and logs it in, so a run without it counts as not
 * logged in. The tests start servers of their own and can therefore run at the same time.
 */
import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import path from "node:path";
import { suite, test } from "node:test";
import { writeFiles } from "../../files.testing.ts";
import { createFolder, createProject, orvanta } from "../../orvanta-process.testing.ts";
import { startRecordingServer } from "../../recording-server.testing.ts";

/**
 * Written in capitals to show that such an id is accepted and sent unchanged.
 */
const ID = "2F1D8A9E-0000-4000-8000-000000000001";
const BOARD_ID = "2f1d8a9e-0000-4000-8000-000000000002";
/**
 * The extra field is no part of the usual answer and shows that answers are printed whole.
 */
const OK = { errCode: 0, errMessage: "", data: { jobId: "job" }, extra: [1] };

suite("commands and the server", { concurrency: true }, () => {
  test("a mistyped option is named, and so is a project that isn't here yet", async (t) => {
    const { env } = await startRecordingServer(t, () => OK);
    // Only the parent is created; the project folder itself must be missing for the second
    // message.
    const folder = path.join(createFolder(t), "new");
    // What follows "--" is no option, so "--mine" must not be reported as unknown.
    const options = ["--path", folder, "--relase-log", "x", "--", "--mine"];
    const download = await orvanta(["workspace", "download", "hailstones", ...options], { env });
    const [unknown, missing, ...rest] = download.stderr.split("\n");
    assert.equal(unknown, "Unknown option: --relase-log");
    assert.match(missing!, /^There is no project in ".*new" yet\. Name it by the id/);
    // The one empty string is what follows the last line break, so nothing but the two messages
    // was printed.
    assert.deepEqual(rest, [""]);
    // The same mistyped option after run brings no complaint.
    assert.equal((await orvanta(["workspace", "run", ID, "--relase-log"], { env })).stderr, "");
  });

  test("each command asks for what its options say, and prints the answer as it comes", async (t) => {
    const projects = [{ id: BOARD_ID, projectType: "kanban" }];
    // Publishing for a desktop platform without --server-runtime needs the project type, which
    // this list provides.
    const { requests, env } = await startRecordingServer(t, ({ line }) =>
      line === "GET /api/workflows" ? { ...OK, data: projects } : OK,
    );
    const folder = writeFiles(createFolder(t), {
      "package.json": { id: BOARD_ID, name: "b", orvanta: { projectType: "kanban" } },
    });
    // A case without a body expects a request without one. After "--" even "--target" is an
    // argument for the project, and a slash inside an id is escaped so that it stays within one
    // part of the path.
    const cases: [args: string[], line: string, body?: unknown][] = [
      [
        ["run", ID, "3", "--", "--target"],
        `POST /api/workflows/${ID}/run`,
        { target: "latest", args: ["3", "--target"] },
      ],
      [
        ["debug-node", ID, "a/b", "x", "--target", "draft", "--entrypoint", "e"],
        `POST /api/workflows/${ID}/debug/nodes/a%2Fb`,
        { target: "draft", entrypointId: "e", args: ["x"] },
      ],
      [["versions", "any", "--path", folder], `GET /api/workflows/${BOARD_ID}/versions`],
      [["preparation", "a b", "j"], "GET /api/workflows/a%20b/preparations/j"],
      [
        ["publish", ID, "--release-log", "New"],
        `POST /api/workflows/${ID}/publish`,
        { releaseLog: "New" },
      ],
      [
        ["publish", ID, "--server-runtime"],
        `POST /api/workflows/${ID}/publish`,
        { executionTargets: { server: true, desktop: [] } },
      ],
      [
        ["publish", BOARD_ID, "--desktop-platform", "macos"],
        `POST /api/workflows/${BOARD_ID}/publish`,
        { sourceMode: "source", executionTargets: { server: false, desktop: ["macos"] } },
      ],
      [["publish", "--deployment", "d/1"], "POST /api/deployments/d%2F1/publish"],
      [["health"], "GET /health"],
    ];
    await Promise.all(
      cases.map(async ([args, line, body]) => {
        const result = await orvanta(["workspace", ...args], { env });
        assert.deepEqual(result, {
          exitCode: 0,
          stdout: `${JSON.stringify(OK, null, 2)}\n`,
          stderr: "",
        });
        // All cases share one server, and two of them publish the same project, so several
        // requests can match a line and one with the right body is enough.
        const sent = requests.filter((request) => request.line === line);
        assert.ok(
          sent.some(
            (request) => JSON.stringify(request.body || undefined) === JSON.stringify(body),
          ),
          line,
        );
      }),
    );
    // The key goes with each request except the health check, while the locale goes with all of
    // them.
    for (const { line, headers } of requests) {
      const key = line === "GET /health" ? undefined : "Bearer secret-key";
      assert.deepEqual([headers.authorization, headers["x-workflow-locale"]], [key, "en"]);
    }
  });

  test("a refusal is printed and fails the command", async (t) => {
    // Two known texts of a 403 get a clearer wording, and another text is passed on as it is. A
    // 500 adds nothing to stderr, since the printed answer already tells it. The page that is not
    // JSON contains the key, so the message may give only the status and none of the text.
    const cases: [answer: unknown, exitCode: number, stderr: string][] = [
      [
        { errCode: 403, errMessage: "Permission denied." },
        1,
        "403: Your account does not have permission to run this project.\n",
      ],
      [
        { errCode: 403, errMessage: "You are blocked from running this project." },
        1,
        "403: Your account has been blocked from running this project.\n",
      ],
      [{ errCode: 403, errMessage: "No." }, 1, "403: No.\n"],
      [{ errCode: 500, errMessage: "Oh." }, 1, ""],
      ["<p>Bearer secret-key</p>", 1, "Orvanta Server returned an invalid response (HTTP 200).\n"],
    ];
    await Promise.all(
      cases.map(async ([answer, exitCode, stderr]) => {
        // Each case needs its own server because a server gives just one answer here.
        const { env } = await startRecordingServer(t, () => answer);
        const result = await orvanta(["workspace", "versions", ID], { env });
        const stdout = typeof answer === "string" ? "" : `${JSON.stringify(answer, null, 2)}\n`;
        assert.deepEqual(result, { exitCode, stdout, stderr });
      }),
    );
  });

  test("an archive is sent with its name and length, and its job is awaited", async (t) => {
    // The default job id is the one that the upload's answer hands out; another id stands for an
    // upload by somebody else.
    const job = (status: string, stage: string, jobId = "job") => ({
      ...OK,
      data: { jobId, status, stage, result: 1 },
    });
    // The answers go out by the position of the request: first the upload, then four questions
    // about the job, one last look before the release, and the release itself. The HTML page in
    // between must not end the waiting, and somebody else's failed job must not stop the release.
    const answers = [
      OK,
      job("preparing", "queued"),
      "<h1>Bad Gateway</h1>",
      job("preparing", "queued"),
      job("success", "committing"),
      job("failed", "queued", "somebody else's"),
      { ...OK, data: "published" },
    ];
    const { requests, env } = await startRecordingServer(t, (_, index) => answers[index]);
    const folder = writeFiles(createFolder(t), {
      "package.json": { id: BOARD_ID, name: "b", orvanta: { projectType: "kanban" } },
      "包.tgz": "archive",
    });
    const options = ["--file", path.join(folder, "包.tgz"), "--desktop-platform", "windows"];
    const args = ["upload", "b", "--path", folder, ...options, "--release-log", "New"];
    const { stdout, stderr } = await orvanta(["workspace", ...args], { env });
    // The queued state is answered twice but reported once, and the HTML page leaves no trace.
    assert.equal(stderr, "Preparation preparing: queued\nPreparation success: committing\n");
    // Splits after each line that begins with a closing brace. Inner braces are indented, so only
    // the end of a whole answer matches.
    const printed = stdout.split(/(?<=^\}\n)/m).map((text) => JSON.parse(text));
    // The job's result is printed as the data of an answer of its own, followed by the answer to
    // the release.
    assert.deepEqual(printed, [{ errCode: 0, errMessage: "", data: 1 }, answers.at(-1)]);

    const [upload] = requests;
    // The name has a character that a header can't carry, so it is percent-encoded there as it is
    // in the query.
    const fileName = encodeURIComponent("包.tgz");
    const query = `fileName=${fileName}&serverRuntime=false&desktopPlatform=windows`;
    assert.equal(upload!.line, `POST /api/workflows/${BOARD_ID}/package?${query}`);
    assert.equal(upload!.body, "archive");
    assert.equal(upload!.headers["content-length"], "7");
    assert.equal(upload!.headers["x-workflow-package-name"], fileName);

    // Now somebody else's job is still being prepared at the last look, which must prevent the
    // release.
    answers.splice(5, 1, job("preparing", "queued", "somebody else's"));
    // Emptying the list also makes the answers start from the first one again.
    requests.length = 0;
    const replaced = await orvanta(["workspace", ...args], { env });
    assert.match(replaced.stdout, /"errCode": 409,\s+"errMessage": "Somebody else has uploaded/);
    // The six requests are the upload, four questions about the job and the last look; the release
    // is never asked for.
    assert.deepEqual([replaced.exitCode, requests.length], [1, 6]);
  });

  test("a project that the server does not know is refused before anything is sent", async (t) => {
    const { requests, env } = await startRecordingServer(t, () => OK);
    const folder = createProject(t, `return { errCode: 0, errMessage: "" };`);
    // The first case has no login and no workflow either, which shows that the login is checked
    // first. Plain objects inherit a property called "constructor", so a careless lookup of the
    // command by name would find something.
    const cases: [args: string[], env: object, stderr: RegExp][] = [
      [["run"], {}, /^Not logged in\./],
      [["run"], env, /^Missing workflow\./],
      [["debug-node", ID], env, /^Missing node\./],
      [["preparation", ID], env, /^Missing jobId\./],
      [["run", "demo", "--path", folder], env, /^Workflow "demo" is not bound to a server UUID\./],
      [
        ["upload", "demo", "--path", folder],
        env,
        /^Workflow package\.json must include a UUID id\./,
      ],
      [["fly"], env, /^Unknown workspace command: fly/],
      [["constructor"], env, /^Unknown workspace command: constructor/],
    ];
    await Promise.all(
      cases.map(async ([args, variables, message]) => {
        const { exitCode, stdout, stderr } = await orvanta(["workspace", ...args], {
          env: { ...variables },
        });
        assert.match(stderr, message);
        assert.deepEqual([exitCode, stdout], [1, ""]);
      }),
    );
    // This has to stand before the upload below, which does reach the server.
    assert.equal(requests.length, 0);

    // An answer without a usable id must not unbind a project.
    writeFileSync(path.join(folder, "package.json"), JSON.stringify({ id: ID, name: "demo" }));
    // The server's answer has the error code 0 but only a jobId in its data, so the creation must
    // count as failed.
    const create = ["upload", "demo", "--path", folder, "--create"];
    const { stderr } = await orvanta(["workspace", ...create], { env });
    assert.equal(stderr, "Workflow project creation failed.\n");
  });
});
