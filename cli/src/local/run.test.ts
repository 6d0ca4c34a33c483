/*
 * Runs whole projects through the command line, mostly with `run`, which prints for people, and
 * `json`, which ends its output with a report. Each test writes the body of a workflow as text,
 * starts it in a process of its own and compares exit code, standard output and standard error.
 * Many of the bodies misbehave on purpose: they leave work open, break down, print between the
 * events or end the process. Tests that need a server start one on a free port of this machine and
 * close it afterwards.
 */
import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { chownSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { suite, test } from "node:test";
import {
  createFolder,
  createProject,
  example,
  hasShell,
  orvanta,
  readRunOutput,
  runJson,
  startOrvanta,
  typeInTerminal,
} from "../../orvanta-process.testing.ts";

suite("running a project", { concurrency: true }, () => {
  test("`run` shows what the output nodes say, and a failure as a report", async (t) => {
    // Only the last two nodes may show up in the output. The whisper runs as a hidden workflow,
    // and the torn node fails while formatting, which the body catches.
    const good = await orvanta([
      "run",
      createProject(
        t,
        `const whisper = { name: "whisper", run: (text, context) => workflow.runNode(show, text, context) };
        await workflow.runWorkflow(whisper, "secret", context, { outputVisibility: "hidden" });
        const torn = workflow.createOutputNode({ name: "lost", format: () => { throw args; } });
        await workflow.runNode(torn, "page", context).catch(() => {});
        await workflow.runNode(show, args.join(), context);
        await workflow.runNode(show, [Buffer.alloc(2000)], context);`,
      ),
      "a",
      "--",
      "b",
    ]);
    // The `--` between the arguments is gone, so `args.join()` gives "a,b". The buffer is shown by
    // its size instead of 2000 single numbers.
    const stdout = 'a,b\n[\n  "[Buffer, 2000 bytes]"\n]\n';
    assert.deepEqual(good, { exitCode: 0, stdout, stderr: "" });

    const bad = await orvanta(["run", createProject(t, `throw new Error("no luck");`)]);
    assert.equal(bad.exitCode, 1);
    assert.equal(bad.stdout, "");
    // The first line names the place for a person, and everything after it has to parse as the
    // report.
    const [place, ...report] = bad.stderr.split("\n");
    assert.match(place!, /^\[workflow\] no luck \(index\.ts:\d+:\d+\)$/);
    assert.equal(JSON.parse(report.join("\n")).result.data.errMessage, "no luck");
  });

  test("a letter that comes in two halves is whole in the terminal", async (t) => {
    // `split("")` cuts between UTF-16 units, so the six pieces of "Hi 😀!" hold the emoji as two
    // halves. The extra half at the end never gets its partner and must come out as the
    // replacement character.
    const project = createProject(
      t,
      `const write = workflow.createOutputNode({
        name: "halves",
        stream: async function* () { yield* "Hi 😀!".split(""); yield "😀"[0]; },
        format: ({ text }) => text,
      });
      await workflow.runStreamNode(write, "", context);`,
    );
    const { stdout } = await orvanta(["run", project]);
    assert.equal(stdout, "Hi 😀!\ufffd\n");
  });

  test("a system that refuses the transformer's native module runs projects all the same", async (t) => {
    // An enum produces code at run time, so merely removing the types would not do. The project
    // runs only if something else takes over from the native module.
    const project = createProject(
      t,
      `enum Mood { Calm = "calm" } await workflow.runNode(show, Mood.Calm, context);`,
    );
    // This path leads to no module that could be loaded, which stands in for the system's refusal.
    const env = { NAPI_RS_NATIVE_LIBRARY_PATH: "refused.node" };
    const { stdout, stderr } = await orvanta(["run", project], { env });
    assert.deepEqual([stdout, stderr], ["calm\n", ""]);
  });

  test("a run that breaks down still ends in its report", async (t) => {
    // In the first case nothing is left that could wake the process, and Node.js runs out of work.
    // In the second a timer throws while an interval keeps the process alive. In the third nobody
    // handles a rejection, which Node.js raises as an uncaught error.
    const cases: [body: string, message: string][] = [
      [
        "await new Promise(() => {});",
        "The workflow waits for something that can no longer happen.",
      ],
      ["setTimeout(() => { throw new Error('late'); }); setInterval(() => {}, 60_000);", "late"],
      ["void Promise.reject(new Error('stray'));", "stray"],
    ];
    await Promise.all(
      cases.map(async ([body, message]) => {
        // The promise that never settles keeps the body from returning, so that only the breakdown
        // can end the run.
        const project = createProject(t, `${body} await new Promise(() => {});`);
        const { exitCode, events, report } = await runJson([project]);
        assert.deepEqual(
          [exitCode, events.at(-1)?.type, report.result.data.errMessage],
          [1, "workflow_failed", message],
        );
      }),
    );
  });

  test("what a project leaves open keeps neither the run nor the reader of its output", async (t) => {
    // `&& exit` makes the shell stay as the parent of the program it starts. Ending only the shell
    // would leave that program running for a minute, with the inherited output still open.
    const project = createProject(
      t,
      `const { spawn } = await import("node:child_process");
      const { createServer } = await import("node:net");
      createServer().listen(0);
      const wait = \`"\${process.execPath}" -e "setTimeout(() => {}, 60000)" && exit\`;
      spawn(wait, { shell: true, stdio: "inherit" });
      await workflow.runNode(show, "done", context);
      context.env.LOG && setInterval(() => console.log("still here"), 10);`,
    );
    // The output ends with the last process that holds it.
    assert.deepEqual(await orvanta(["run", project]), {
      exitCode: 0,
      stdout: "done\n",
      stderr:
        "Programs that the workflow had started were still running, and were ended. Is an `await` missing?\n",
    });
    // This time the project goes on printing every 10 ms. The text has to turn up on standard
    // error, where it can't spoil the report.
    const { report, stderr } = await runJson([project], { env: { LOG: "1" } });
    assert.equal(report.status, "success");
    assert.match(stderr, /still here/);
  });

  test("a program that the workflow has told to end may take its time", async (t) => {
    // The program installs its SIGTERM handler before it prints, so the awaited output guarantees
    // that `kill` meets the handler. It then takes 1.5 seconds to go.
    const project = createProject(
      t,
      `const { spawn } = await import("node:child_process");
      const { once } = await import("node:events");
      const serve = "process.on('SIGTERM', () => setTimeout(process.exit, 1500)); console.log(); setInterval(() => {}, 60000)";
      const server = spawn(process.execPath, ["-e", serve]);
      await once(server.stdout, "data");
      server.kill();`,
    );
    // Empty standard error is the point: a program that was told to end doesn't count as one left
    // running.
    assert.deepEqual(await orvanta(["run", project]), { exitCode: 0, stdout: "", stderr: "" });
  });

  test("a file that a workflow is still writing gets its end, also beside an endless thread", async (t) => {
    // The body returns at once while `write` goes on for 1.5 seconds, and the word "end" reaches
    // the file only if the process waits that long. The worker never finishes, so waiting until
    // nothing is left open would take forever.
    const project = createProject(
      t,
      `const { appendFile } = await import("node:fs/promises");
      const { setImmediate: pause } = await import("node:timers/promises");
      const { Worker } = await import("node:worker_threads");
      new Worker("setInterval(() => {}, 1000)", { eval: true });
      const write = async () => {
        const end = Date.now() + 1500;
        while (Date.now() < end) await (args[1] ? pause() : appendFile(args[0], "."));
        await appendFile(args[0], "end");
      };
      void write();`,
    );
    // Some libraries pause after each piece of a file.
    for (const [command, ...pause] of [["run"], ["json"], ["json", "pause"]] as const) {
      const file = path.join(project, [command, ...pause].join("-"));
      assert.equal((await orvanta([command, project, file, ...pause])).exitCode, 0);
      assert.match(readFileSync(file, "utf8"), /end$/);
    }
  });

  test("requests that nobody waits for get their answers, unless these never come", async (t) => {
    let invoices = 0;
    // "/never" leaves its request open. The others are answered after 300 ms, and "/invoice" is
    // counted only then.
    const server = createServer(async ({ url }, response) => {
      if (url === "/never") return;
      await pause(300);
      if (url === "/invoice") invoices += 1;
      response.end();
    });
    await once(server.listen(0, "127.0.0.1"), "listening");
    // Connections whose answer never came would otherwise keep the server from closing.
    t.after(() => server.close().closeAllConnections());
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    // Each of the two ways asks for its paths one after the other, and `forEach` waits for
    // neither. With four paths a way takes about 1200 ms, and its next request doesn't exist
    // before the last answer, so the run has to outlast the short gaps between them.
    const project = createProject(
      t,
      `const { get } = await import("node:http");
      const ask = { fetch, get: (url) => new Promise((resolve) => get(url, resolve)) };
      const [address, ...paths] = args;
      ["fetch", "get"].forEach(async (way) => {
        for (const path of paths) await ask[way](address + path);
      });`,
    );
    const [, { stderr }] = await Promise.all([
      orvanta(["run", project, address, "/order", "/order", "/order", "/invoice"]),
      orvanta(["run", project, address, "/never"]),
    ]);
    // One invoice by `fetch` and one by `get`. Since it is the last path, both chains ran to their
    // end.
    assert.equal(invoices, 2);
    // Again one request for each way, told in a single line with their common address.
    const message = `2 requests were cut off before their answers: ${address}. Is an \`await\` missing?`;
    assert.equal(stderr, `${message}\n`);
  });

  test("what is on its way between a program and a server arrives, and a web socket holds nobody", async (t) => {
    // The answer takes about 3.6 seconds and is silent for 1.2 seconds after each piece, so a
    // process that leaves at the first silence would lose the rest.
    const server = createServer(async (_request, response) => {
      for (const piece of ["slow", "but", "whole"]) {
        response.write(piece);
        await pause(1200);
      }
      response.end();
    });
    server.on("upgrade", ({ headers }, socket) => {
      const key = `${headers["sec-websocket-key"]}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
      const accept = createHash("sha1").update(key).digest("base64");
      const head = ["HTTP/1.1 101 Hello", "Connection: upgrade", "Upgrade: websocket"];
      // The last element adds a second line break to the one that joins it, and this empty line
      // closes the head.
      socket.write([...head, `Sec-WebSocket-Accept: ${accept}`, "\r\n"].join("\r\n"));
      // The socket is never quiet for longer than 50 ms. A run that waited for silence on it would
      // not end.
      const talk = setInterval(() => socket.write(Buffer.from([0x81, 1, 46])), 50);
      // The client's process ends without closing its socket in order. Without this listener the
      // resulting error would break the test's own process.
      socket.on("error", () => {}).on("close", () => clearInterval(talk));
    });
    await once(server.listen(0, "127.0.0.1"), "listening");
    t.after(() => server.close().closeAllConnections());
    const { port } = server.address() as AddressInfo;
    // With "listen" the body waits until an upgraded request and a `WebSocket` are both open, then
    // leaves them so. Without it, it reads the slow answer by `fetch` and over a bare TCP
    // connection, and awaits neither. The replacement strips the head that only the bare
    // connection shows.
    const project = createProject(
      t,
      `const { get } = await import("node:http");
      const { connect } = await import("node:net");
      const { text } = await import("node:stream/consumers");
      const port = ${port};
      const url = "127.0.0.1:" + port;
      if (args[0] === "listen") {
        const headers = { connection: "upgrade", upgrade: "websocket" };
        const opened = [
          new Promise((resolve) => get("http://" + url, { headers }).on("upgrade", resolve)),
          new Promise((resolve) => (new WebSocket("ws://" + url).onmessage = resolve)),
        ];
        await Promise.all(opened);
      } else {
        const talk = connect(port, "127.0.0.1", () => talk.write("GET / HTTP/1.0\\r\\n\\r\\n"));
        const answers = [fetch("http://" + url).then((answer) => answer.text()), text(talk)];
        answers.forEach(async (answer) => {
          console.log((await answer).replace(/[^]*\\r\\n/, ""));
          await workflow.runNode(show, "late", context);
        });
      }`,
    );
    const start = Date.now();
    const [left, { stdout, stderr }] = await Promise.all([
      orvanta(["run", project, "listen"]).then(() => Date.now() - start),
      orvanta(["run", project]),
    ]);
    // A generous limit that still tells an end from waiting for a socket that talks on.
    assert.ok(left < 20_000, `${left}`);
    // The late prints arrive, since the answers were still on their way when the body returned.
    assert.equal(stdout, "slowbutwhole\nslowbutwhole\n");
    // Both answers ask for a node after the workflow's end. Neither node's "late" is shown, and
    // the two share one message.
    const lateSteps =
      "The workflow had ended before all of its steps began: these are left out. Is an `await` missing?";
    assert.equal(stderr, `${lateSteps}\n`);
  });

  test("a report that is cut off is no success", hasShell, async (t) => {
    // The limit of 2000 blocks is about one million bytes with blocks of 512 and two million with
    // blocks of 1024. The report of three million is too large either way.
    const project = createProject(
      t,
      `return { errCode: 0, errMessage: "", text: "x".repeat(3e6) };`,
    );
    // As on a full disk, the file takes the beginning.
    const line = `sh -c 'ulimit -f 2000 && orvanta json ${project} > ${project}/report'`;
    const { exitCode, screen } = await typeInTerminal(line);
    // Only the report goes to the file, so the message about the failed writing still appears on
    // the terminal.
    assert.equal(exitCode, 1);
    assert.match(screen, /^The output is incomplete, because it could not be written: EFBIG.*\n$/);
  });

  test("a program that ends its own process owes a report to `json` only", async (t) => {
    const project = createProject(t, "process.exit(0);");
    assert.equal((await orvanta(["run", project])).exitCode, 0);
    // The project's own code 0 must not pass for success here, because the caller of `json` would
    // look for a report that isn't there.
    assert.equal((await orvanta(["json", project])).exitCode, 1);
  });

  // Where `getuid` doesn't exist, as on Windows, the comparison holds too and gives the reason for
  // skipping. For root the value is false, and the test runs.
  const cannotChown = process.getuid?.() !== 0 && "only root can give a folder away";
  test("values stay out of another user's folder", { skip: cannotChown }, async (t) => {
    const folder = createFolder(t);
    // The folder stands where the values would go under TMPDIR, but belongs to somebody else.
    const planted = path.join(folder, "orvanta-kv");
    mkdirSync(planted);
    chownSync(planted, 12345, 12345);
    const project = createProject(
      t,
      `const { kv } = context;
      const last = await kv.workflow.updateValue("count", (count = 0) => count + 1);
      await workflow.runNode(show, JSON.stringify(last), context);`,
    );
    const env = { TMPDIR: folder, HOME: folder };
    const { exitCode, stderr } = await orvanta(["run", project], { env });
    assert.deepEqual([exitCode, stderr], [0, ""]);
    // Nothing was put into the foreign folder, although root could have written there. The value
    // landed in the cache below HOME instead.
    assert.deepEqual(readdirSync(planted), []);
    assert.notDeepEqual(readdirSync(path.join(folder, ".cache", "orvanta", "kv")), []);
  });

  test("event lines stay whole whatever the workflow prints between them", async (t) => {
    // The first text lacks its line break, so the next event has to add one. The second begins
    // with a brace as an event does, but must still count as printed text.
    const project = createProject(
      t,
      `process.stdout.write("unfinished");
      await workflow.runNode(show, { big: 10n }, context);
      console.log("{ a brace");
      process.stdout.write("at the end");`,
    );
    const { exitCode, events, printed, report } = await runJson([project, "--run-id", "r1"]);
    assert.equal(exitCode, 0);
    assert.deepEqual(
      events.map(({ type }) => type),
      ["workflow_started", "node_started", "node_finished", "workflow_succeeded"],
    );
    assert.deepEqual(
      events.flatMap((event) => ("output" in event ? [event.output] : [])),
      [{ big: "10n" }],
    );
    assert.equal(printed, "unfinished\n{ a brace\nat the end");
    assert.deepEqual([report.runId, report.status], ["r1", "success"]);

    // The space matters: this value doesn't switch the events on, and the run still ends as usual.
    const silent = await runJson([project], { env: { ORVANTA_DESKTOP_RUNTIME_EVENTS: " 1" } });
    assert.equal(silent.events.length, 0);
  });

  test("a run that a workflow starts keeps its events to itself", async (t) => {
    // The inner run uses the same script as the outer one and writes to the same output, as it
    // inherits it. Its path is put into the body as a JSON string, which keeps special characters
    // intact.
    const command = [`process.argv[1]`, `"json"`, JSON.stringify(createProject(t, ""))];
    const project = createProject(
      t,
      `const { execFileSync } = await import("node:child_process");
      execFileSync(process.execPath, [${command.join()}], { stdio: "inherit" });`,
    );
    const { events, report } = await runJson([project, "--run-id", "outer"]);
    const tellers = [...events, report].map(({ runId }) => runId);
    // Two events and the report, with no line of the inner run among them.
    assert.deepEqual(tellers, ["outer", "outer", "outer"]);
  });

  test("a large report reaches a slow reader whole", async (t) => {
    const project = createProject(
      t,
      `return { errCode: 0, errMessage: "", text: "x".repeat(20_000_000) };`,
    );
    const child = startOrvanta(["json", project]);
    let size = 0;
    let end = "";
    for await (const chunk of child.stdout) {
      // Resting after the first piece lets the pipe fill up, so most of the report is still
      // unwritten in the process when reading goes on.
      if (size === 0) await pause(500);
      size += chunk.length;
      end = chunk.toString().slice(-3);
    }
    assert.ok(size > 20_000_000);
    // The closing brace and line break show that the end has arrived, which the size alone would
    // not.
    assert.match(end, /\}\n$/);
  });

  test("a question ends the run, and the answer carries it on", async (t) => {
    // The body swallows the failure of its own question. The run must not pass for finished all
    // the same, hence exit code 1.
    const careless = createProject(
      t,
      `const ask = workflow.createUserInputNode({ name: "who", params: [] });
      await workflow.runNode(ask, {}, context).catch(() => {});`,
    );
    assert.equal((await orvanta(["run", careless])).exitCode, 1);

    const project = example("treasure");
    const asked = await runJson([project, "--run-id", "tale"]);
    assert.deepEqual([asked.exitCode, asked.report.status], [1, "waiting_for_input"]);
    // Of the types that begin with "workflow_s" only the start is allowed, which rules out
    // "workflow_succeeded" for a run that still waits.
    assert.equal(
      asked.events.some(({ type }) => type.startsWith("workflow_s") && type !== "workflow_started"),
      false,
    );

    const answer = (room: string, way: string) => ({
      requestId: room,
      nodeName: "crossroads",
      values: { way },
      submittedAt: "2030-01-01T00:00:00.000Z",
    });
    // A resumed run is a new process with the same run id. It gets all answers so far, not just
    // the latest, since it goes through the questions from the beginning.
    const resume = (answers: object[]) =>
      runJson([
        project,
        "--run-id",
        "tale",
        "--resolved-user-inputs-json",
        JSON.stringify(answers),
      ]);
    const first = await resume([answer("beach", "cave")]);
    // The answer for the beach leads on to the next question, which is named after the room it is
    // asked in.
    assert.equal(first.report.pendingUserInput?.requestId, "cave");
    const last = await resume([answer("beach", "cave"), answer("cave", "open")]);
    assert.deepEqual([last.exitCode, last.report.status], [0, "success"]);
    assert.equal(last.events[0]?.type, "user_input_resolved");
    // Of the two answers only the new one is announced first; the beach was settled in the run
    // before.
    assert.equal("requestId" in last.events[0]! && last.events[0].requestId, "cave");
  });

  test("bad input is told in a failed report", async (t) => {
    const empty = createFolder(t);
    const missingModule = createProject(t, "");
    writeFileSync(
      path.join(missingModule, "index.ts"),
      `import "not-there"; export const executor = workflow.defineExecutor({ projectType: "conversation" });`,
    );
    const uninstalled = path.join(empty, "uninstalled");
    mkdirSync(uninstalled);
    // Each case fails before a step of the workflow can run: no folder, a folder without a
    // project, an entrypoint that isn't defined, and an import that can't be found.
    const cases: [args: string[], message: RegExp][] = [
      [[path.join(empty, "nowhere")], /^Workflow "nowhere" does not exist\.$/],
      [[empty], /does not exist\.$/],
      [[createProject(t, ""), "--entrypoint", "exit"], /^Unknown entrypoint "exit"/],
      [[missingModule], /not-there/],
    ];
    await Promise.all(
      cases.map(async ([args, message]) => {
        const { exitCode, stdout, stderr } = await orvanta(["json", ...args]);
        const { report } = readRunOutput(stdout);
        // The failure is told in the report alone. Standard error stays empty, so a caller of
        // `json` has one place to look.
        assert.deepEqual([exitCode, report.status, stderr], [1, "failed", ""]);
        assert.match(report.result.data.errMessage, message);
      }),
    );
  });
});
