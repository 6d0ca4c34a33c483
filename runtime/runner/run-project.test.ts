import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer, type AddressInfo, type Socket } from "node:net";
import path from "node:path";
import { test, type TestContext } from "node:test";
import type { WorkflowRuntimeEvent } from "../core/events/index.ts";
import {
  RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID,
  runLocalWorkflowWithReport,
  runWorkspaceWorkflowWithReport,
  type WorkflowRunOptions,
} from "./index.ts";
import { createEntryModule, createProject } from "./temporary-project.testing.ts";

async function runProject(
  t: TestContext,
  files: Record<string, string>,
  options: WorkflowRunOptions = {},
) {
  const workflowDir = createProject(t, files);
  const events: WorkflowRuntimeEvent[] = [];
  const report = await runLocalWorkflowWithReport({
    workflowDir,
    kvStoreDir: path.join(workflowDir, "kv"),
    onRuntimeEvent: (event) => events.push(event),
    ...options,
  });
  const { status, result } = report;
  return { report, events, status, ...result.data, workflowDir };
}

test("a project's TypeScript runs as its author wrote it", async (t) => {
  const { output, errMessage } = await runProject(t, {
    "index.ts": createEntryModule(
      `const { stack } = await import("./lib").then((lib) => lib.fail()).catch((error) => error);
       return { errCode: 0, errMessage: "", mood: Mood.Loud, name: new Greeter("Ada").name, label, old, mail, same: Own === workflow.WorkflowError, stack, env };`,
      {
        head: `import { WorkflowError as Own } from "orvanta";
          import { Mood, type Unused } from "./interface";
          import { label } from "./texts.js";
          import { old } from "./old";
          import { mail } from "./mail";
          class Greeter { constructor(readonly name: string) {} }
          const env = [process.env.ORVANTA_TEST_OWN, workflow.getEnv("HOME")];`,
      },
    ),
    ".env": `ORVANTA_TEST_OWN="a \\"b\\""\nHOME=elsewhere`,
    "interface.ts": `export enum Mood { Calm = "calm", Loud = "loud" }\nexport interface Unused {}`,
    "texts.ts": `import texts from "./texts.json";\nexport const label: string = texts.label;`,
    "texts.json": `{ "label": "Text" }`,
    "old.js": `exports.old = "script";`,
    "mail.tsx": "const style = `\n@media print {}`;\nexport const mail = <p>{style}</p>;",
    "node_modules/react/package.json": `{ "exports": { "./jsx-runtime": "./jsx-runtime.js" } }`,
    "node_modules/react/jsx-runtime.js": `exports.jsx = (type, { children }) => type + children;`,
    "lib/index.ts": `enum Unused { A }\n\nexport function fail() {\n  throw new Error("here");\n}`,
  });
  assert.equal(errMessage, "");
  const { mood, name, label, old, mail, same, stack, env } = output!;
  assert.deepEqual(env, ['a "b"', process.env.HOME]);
  assert.deepEqual(
    { mood, name, label, old, mail, same },
    {
      mood: "loud",
      name: "Ada",
      label: "Text",
      old: "script",
      mail: "p\n@media print {}",
      same: true,
    },
  );
  assert.match(String(stack), /lib[\\/]index\.ts:4:9/);
});

test("older packages are imported as their own guides say it", async (t) => {
  // The script runtime sees no names in it, and the module before it must have run.
  const old = `const { base } = globalThis;
    module.exports = Object.assign(() => {}, { one: base + 1, two: base + 2, delete: 3 });`;
  const { output, errMessage } = await runProject(t, {
    "index.ts": createEntryModule(
      `const late = await import("old");
       return { errCode: 0, errMessage: "", one, three, whole: [whole.one, whole.two, Old.two],
         same: whole === late.default, plugin, folder, four, five };`,
      {
        head: `import "base";
          import whole, {
            one, // It's the first.
            delete as three,
          } from "old";
          function note(value: any) { return value; }
          @note class Decorated {}
          import * as Old from "old";
          import plugin from "old/plugin";
          import { folder } from "old/folder";
          import { four } from "./passes-on";
          import five, { six } from "new-in-old-clothes";`,
      },
    ),
    "passes-on.ts": `export { four } from "@old/scoped";`,
    "node_modules/base/index.js": "globalThis.base = 0;",
    "node_modules/old/index.js": old,
    "node_modules/old/plugin.js": `module.exports = "plugin";`,
    "node_modules/old/folder/index.js": `module.exports = Object.assign({}, { folder: "folder" });`,
    "node_modules/@old/scoped/index.js": "module.exports = Object.assign({}, { four: 4 });",
    "node_modules/new-in-old-clothes/index.js": "export default 5; export const six = 6;",
  });
  assert.equal(errMessage, "");
  assert.partialDeepStrictEqual(output, {
    one: 1,
    three: 3,
    whole: [1, 2, 2],
    same: true,
    plugin: "plugin",
    folder: "folder",
    four: 4,
    five: 5,
  });
});

test("a JSON file gives the names of its record, and a list only the list", async (t) => {
  const { output, errMessage } = await runProject(t, {
    "index.ts": createEntryModule(
      `const { city: late } = await import("./" + "config.json");
       return { errCode: 0, errMessage: "", config: { ...config }, city, zipCode, late, passedOn, rows, list: { ...list } };`,
      {
        head: `import * as config from "./config.json" with { type: "json" };
          import { city, "zip-code" as zipCode } from "./config.json";
          import * as list from "./list.json";
          import rows from "./list.json";
          import { city as passedOn } from "./passes-on";`,
      },
    ),
    "passes-on.ts": `export * from "./config.json";`,
    "config.json": `\uFEFF{ "city": "Ulm", "zip-code": 89073, "default": 1 }`,
    "list.json": "[1, 2]",
  });
  assert.equal(errMessage, "");
  const record = { city: "Ulm", "zip-code": 89073 };
  assert.partialDeepStrictEqual(output, {
    config: { ...record, default: { ...record, default: 1 } },
    city: "Ulm",
    zipCode: 89073,
    late: "Ulm",
    passedOn: "Ulm",
    rows: [1, 2],
    list: { default: [1, 2] },
  });
});

test("decorated classes and namespaces run, and where a module is refused its line is named", async (t) => {
  const head = `function note(value: any, context: any) { notes.push(context.kind); return value; }
    const notes: string[] = [];
    enum Mood { Calm = "calm" }
    namespace Count { export let notes = 0; export const up = () => (notes += 1); }
    Count.up();
    @note
    class Greeter { constructor(readonly mood = Mood.Calm) {} @note greet() { return this.mood; } }`;
  const body = `return { errCode: 0, errMessage: "", notes, count: Count.notes, mood: new Greeter().greet() };`;
  const { output } = await runProject(t, { "index.ts": createEntryModule(body, { head }) });
  const { notes, count, mood } = output!;
  assert.deepEqual([notes, count, mood], [["method", "class"], 1, "calm"]);

  const refusals = {
    "const a = 1;\nexport { a as b, a as b };": "2:18: Duplicate export of 'b'",
    'enum A {}\nexport function run() {\n  import { b } from "b";\n}': "3:10: Unexpected token '{'",
  };
  for (const [lib, reason] of Object.entries(refusals)) {
    const files = { "index.ts": createEntryModule("", { head: `import "./lib";` }), "lib.ts": lib };
    const { errMessage } = await runProject(t, files);
    assert.equal(errMessage.slice(errMessage.indexOf("lib.ts")), `lib.ts:${reason}`);
  }
});

test("standard error tells where in the author's own file a run failed", async (t) => {
  const log = t.mock.method(console, "error", () => {});
  const read = `workflow.createInputNode({ name: "read", parse: (input) => input.x.y })`;
  const cases: [files: Record<string, string>, place: string][] = [
    [{ "index.ts": createEntryModule("\n(undefined as any).x.y;") }, "index.ts:5:20"],
    [{ "index.ts": createEntryModule("", { head: "(undefined as any).x;" }) }, "index.ts:1:20"],
    [
      {
        "index.ts": createEntryModule("await workflow.runNode(node, {}, context);", {
          head: `import { node } from "./lib";`,
        }),
        "lib.ts": `\nexport const node = ${read};`,
      },
      `lib.ts:2:${"export const node = ".length + read.indexOf("y })") + 1}`,
    ],
    [
      {
        "index.ts": createEntryModule("", { head: `import { gone } from "./lib"; gone();` }),
        "lib.ts": "export {}",
      },
      "index.ts:1",
    ],
    [
      {
        "index.ts": createEntryModule(
          `throw new workflow.WorkflowError({ type: "input_validation", message: "Which city?" });`,
        ),
      },
      "index.ts:4:46",
    ],
    [
      {
        // Its own stack knows only the platform's code.
        "index.ts": createEntryModule(
          `\nawait workflow.runNode({ name: "get", run: () => new Response("<").json() }, 1, context);`,
        ),
      },
      "index.ts:5:1",
    ],
  ];
  for (const [files, place] of cases) {
    log.mock.resetCalls();
    const { report } = await runProject(t, files);
    assert.equal(report.failure?.place, place);
    const lines = log.mock.calls.map(({ arguments: [line] }) => String(line));
    assert.deepEqual(
      lines.map((line) => /\(([^()]*)\)$/.exec(line)?.[1]),
      [place],
    );
  }
});

test("a run waits for an answer, and the next one goes on from there", async (t) => {
  const files = {
    "package.json": `{ "id": " my-id " }`,
    "index.ts": createEntryModule(
      `const first = await workflow.runNode(ask, {}, context);
       const second = await workflow.runNode(confirm, {}, context);
       return { errCode: 0, errMessage: "", answers: [first.values.name, second.values.sure] };`,
      {
        head: `const ask = workflow.createUserInputNode({ name: "who", params: [{ name: "name" }] });
          const confirm = workflow.createUserInputNode({ name: "sure?", params: [{ name: "sure" }] });`,
      },
    ),
  };
  const answers = new Map<string, Record<string, unknown>>();
  const runId = "run";
  const run = (resumeAfter?: string) =>
    runProject(t, files, {
      runId,
      userInput: {
        [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: resumeAfter,
        getResolvedInput(requestId, { nodeName }) {
          const values = answers.get(requestId);
          return values && { requestId, nodeName, values, submittedAt: new Date() };
        },
        requestInput() {
          throw new Error("Nobody is there.");
        },
      },
    });

  const first = await run();
  const question = first.report.pendingUserInput!;
  assert.equal(first.status, "waiting_for_input");
  assert.equal(first.report.workflowName, "my-id");
  assert.equal(
    first.errMessage,
    `Workflow "my-id" is waiting for user input "${question.requestId}".`,
  );
  assert.equal(first.events.at(-1)?.type, "user_input_requested");

  answers.set(question.requestId, { name: "Ada" });
  const second = await run(question.requestId);
  assert.deepEqual(
    second.events.map((event) => event.type),
    ["user_input_resolved", "node_finished", "node_started", "user_input_requested"],
  );
  assert.equal(second.report.resolvedUserInputs?.[0]?.request?.requestId, question.requestId);

  answers.set(second.report.pendingUserInput!.requestId, { sure: "yes" });
  const third = await run(second.report.pendingUserInput!.requestId);
  assert.deepEqual([third.status, third.output?.answers], ["success", ["Ada", "yes"]]);
});

test("of questions that were asked side by side, the next one follows the answer to the last", async (t) => {
  const files = {
    "package.json": `{ "id": "ship" }`,
    "index.ts": createEntryModule(
      `const first = await workflow.runNode(left, {}, context).catch((error) => error);
       await workflow.runNode(right, {}, context);
       if (first instanceof Error) throw first;
       return { errCode: 0, errMessage: "" };`,
      {
        head: `const left = workflow.createUserInputNode({ name: "port", params: [] });
          const right = workflow.createUserInputNode({ name: "starboard", params: [] });`,
      },
    ),
  };
  const answers: string[] = [];
  const run = () =>
    runProject(t, files, {
      runId: "run",
      userInput: {
        [RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID]: answers.at(-1),
        getResolvedInput: (requestId, { nodeName }) =>
          answers.includes(requestId)
            ? { requestId, nodeName, values: {}, submittedAt: new Date(answers.indexOf(requestId)) }
            : undefined,
        requestInput: () => {},
      },
    });
  const told: string[][] = [];
  for (const expected of ["starboard", "port"]) {
    const { status, report, events } = await run();
    assert.equal(status, "waiting_for_input");
    assert.match(report.pendingUserInput!.requestId, new RegExp(`:${expected}$`));
    answers.push(report.pendingUserInput!.requestId);
    told.push(events.map(({ type }) => type));
  }
  // Readers take the answer for the end of all questions, so the open one comes again.
  assert.deepEqual(told[1], ["user_input_resolved", "user_input_requested", "node_finished"]);
  const { status, events } = await run();
  assert.equal(status, "success");
  // The first answer was told when it was the newest.
  assert.equal(events.filter(({ type }) => type === "user_input_resolved").length, 1);
});

test("no question takes the answer to another one, though it has the same id", async (t) => {
  t.mock.method(console, "error", () => {});
  const cases: [other: object, message: string][] = [
    [{ title: "Delete b?" }, `"Delete b?" can't be asked: "Delete a?" has the same id.`],
    [{ name: "pay" }, `"pay" can't be asked: "confirm" has the same id.`],
  ];
  for (const [other, message] of cases) {
    const question = { name: "confirm", title: "Delete a?", params: [] };
    const questions = JSON.stringify([question, question, { ...question, ...other }]);
    const files = {
      "index.ts": createEntryModule(
        `const approvals = workflow.createToolApprovalGate();
         const sweep = workflow.createOutputNode();
         for (const reason of ["dust", "rust"]) {
           await approvals.approve({ name: "broom", reason }, context);
           await workflow.runNode(sweep, reason, context);
         }
         for (const question of ${questions}) {
           const node = workflow.createUserInputNode({ ...question, createRequestId: () => "1" });
           await workflow.runNode(node, {}, context);
         }`,
        { settings: `tools: [{ name: "broom" }]` },
      ),
    };
    const { errMessage, events, report } = await runProject(t, files, {
      userInput: {
        getResolvedInput: (requestId, { nodeName }) => {
          return { requestId, nodeName, values: { approved: true }, submittedAt: new Date() };
        },
        requestInput: () => assert.fail("Everything has an answer."),
      },
    });
    const advice = "Give each question an id of its own, by its name or createRequestId.";
    assert.equal(errMessage, `${message} ${advice}`);
    const answers = events.filter((event) => event.type === "user_input_resolved");
    // Of an approval, the run names the reason that the user has seen.
    assert.deepEqual(
      answers.map(({ request }) => request?.description),
      ["dust", "dust", undefined, undefined],
    );
    // What was approved stands before the sweeping, and the question is the third step.
    assert.deepEqual(
      report.resolvedUserInputs?.map(({ startedBefore }) => startedBefore),
      [0, 3],
    );
  }
});

test("whatever is wrong with a project ends in a failed report with one clear message", async (t) => {
  t.mock.method(console, "error", () => {});
  const broken = `import "not-installed";\n${createEntryModule("")}`;
  const packages = `{ "id": "x", "devDependencies": { "not-installed": "1" } }`;
  const cases: [files: Record<string, string>, message: RegExp, options?: WorkflowRunOptions][] = [
    [{}, /^Workflow ".+" does not exist\.$/],
    [
      { "index.ts": `globalThis.wasRun = true;`, ".env": "WAS_LOADED=1" },
      /^Workflow ".+" script validation failed\.$/,
    ],
    [
      { "index.ts": broken, "package.json": packages },
      /^Workflow "x" depends on "not-installed" which is not installed\. Run "npm install" in/,
    ],
    [
      {
        "index.ts": broken,
        "package.json": `{ "id": "x", "devDependencies": { "orvanta": "1" } }`,
      },
      /^Module "not-installed" is required by workflow "x" .+ Run "npm install not-installed" in/,
    ],
    [
      {
        "index.ts": broken,
        "package.json": `{ "id": "x" }`,
        // Another package.
        "node_modules/not-installed.js/index.js": "",
      },
      /^Cannot find package 'not-installed'/,
    ],
    // No installation brings a file, and the message names the one that imports it.
    [
      { "index.ts": `import "./gone";\n${createEntryModule("")}`, "package.json": packages },
      /^Cannot find module '.+gone' imported from .+index\.ts/,
    ],
    [
      {
        "index.ts": `import "@/lib/a";\n${createEntryModule("")}`,
        "package.json": packages,
        "tsconfig.json": `{ /* Short names. */ "compilerOptions": { "paths": { "@/*": ["./src/*"] } } }`,
      },
      /Path aliases of tsconfig\.json aren't read/,
    ],
    [
      { "index.ts": `const a = "x;\n${createEntryModule("")}` },
      /index\.ts:1:11: Unterminated string$/,
    ],
    [{ "index.ts": "const a = 'x;" }, /^index\.ts:1:11: Unterminated string$/],
    [{ "index.ts": `${createEntryModule("")}\nconst = 1;` }, /index\.ts:\d+:7: Unexpected token$/],
    [
      { "index.ts": createEntryModule("") },
      /^Unknown entrypoint "other"/,
      { entrypointId: "other" },
    ],
    [{ "index.ts": createEntryModule(`throw new TypeError("own");`) }, /^own$/],
    [{ "index.ts": createEntryModule("") }, /rootDir must be a non-empty path/, { kvStoreDir: "" }],
  ];
  for (const [files, message, options] of cases) {
    const { status, errMessage, events } = await runProject(t, files, options);
    assert.equal(status, "failed");
    assert.match(errMessage, message);
    assert.deepEqual(
      events.map((event) => event.type),
      ["workflow_started", "workflow_failed"],
    );
  }
  assert.equal("wasRun" in globalThis, false);
  assert.equal(process.env.WAS_LOADED, undefined);
});

test("an abort that came before the run shows in its report", async (t) => {
  const abortSignal = AbortSignal.abort(new Error("Stopped by the user."));
  const { status, errCode, errMessage, events } = await runProject(t, {}, { abortSignal });
  assert.deepEqual([status, errCode, errMessage], ["aborted", 499, "Stopped by the user."]);
  assert.deepEqual(
    events.map((event) => event.type),
    ["workflow_started", "workflow_aborted"],
  );
});

test("whatever a run waits for ends with it, and the run is aborted", async (t) => {
  const sockets = new Set<Socket>();
  // It takes every request and never answers.
  const server = createServer((socket) => void sockets.add(socket));
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  t.after(() => sockets.forEach((socket) => socket.destroy()));
  t.after(() => server.close());
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const env = { ORVANTA_SERVER_URL: url, ORVANTA_SERVER_ADMIN_KEY: "key" };
  for (const [name, value] of Object.entries(env)) process.env[name] = value;
  t.after(() => Object.keys(env).forEach((name) => delete process.env[name]));

  const model = `provider: createLLMProvider({ type: "anthropic", apiKey: "key", baseURL: "${url}" })`;
  const head = `import { createLLMProvider } from "orvanta";
    const ask = workflow.createLLMNode({ ${model}, mapInput: (prompt) => ({ prompt }) });
    const classify = workflow.createQuestionClassifierNode({
      ${model}, userDescription: "x", categories: [{ name: "a", description: "b" }],
    });`;
  const waits = [
    "fetch(process.env.ORVANTA_SERVER_URL, { signal: context.abortSignal })",
    // As axios says it.
    `fetch(process.env.ORVANTA_SERVER_URL, { signal: context.abortSignal }).catch(() => {
      throw Object.assign(new Error("canceled"), { name: "CanceledError" });
    })`,
    'workflow.runNode(ask, "Hello?", context)',
    'workflow.runNode(classify, "Hello?", context)',
    'context.persistentValue.getValue("key")',
    'workflow.createKnowledgeDocument(context, { title: "a", markdown: "b" })',
    'context.files.createFile({ name: "a.txt", buffer: "b" })',
    "workflow.getServerLLMCredentials()",
  ];
  for (const wait of waits) {
    const stop = new AbortController();
    server.once("connection", () => stop.abort(new Error("Stopped.")));
    const files = { "index.ts": createEntryModule(`await ${wait};`, { head }) };
    const run = await runProject(t, files, { abortSignal: stop.signal });
    const { status, errCode, errMessage } = run;
    assert.deepEqual([status, errCode, errMessage], ["aborted", 499, "Stopped."], wait);
  }
});

test("an observer that fails at the start does not hide why the run did", async (t) => {
  const { status, errMessage } = await runProject(
    t,
    {},
    {
      onRuntimeEvent({ type }) {
        if (type === "workflow_started") throw new Error("The reader is gone.");
      },
    },
  );
  assert.equal(status, "failed");
  assert.match(errMessage, /does not exist/);
});

test("a conversation runs under the id of its caller, of its input, or a new one", async (t) => {
  const talk = (input: string) => ({
    "index.ts": `const reply = workflow.defineWorkflow({
        name: "reply",
        run: async (_, { conversation, metadata }) => {
          await conversation.setTitle("Greeting");
          return { errCode: 0, errMessage: "", metadata, enabled: conversation.enabled };
        },
      });
      export const executor = workflow.defineExecutor({
        projectType: "conversation",
        workflow: reply,
        createInput: () => (${input}),
        createContext: () => ({ kv: "none", metadata: { workflow: "renamed", own: 1 } }),
      });`,
  });
  const given = await runProject(t, talk(`{ conversationId: "own" }`), { conversationId: " c1 " });
  assert.deepEqual([given.errMessage, given.report.conversationId], ["", "c1"]);
  assert.equal(given.report.conversationTitle, "Greeting");
  const metadata = { workflow: "renamed", runId: given.report.runId, conversationId: "c1", own: 1 };
  assert.deepEqual(given.output?.metadata, metadata);

  const own = await runProject(t, talk(`{ conversation_id: " c2 " }`));
  assert.equal(own.report.conversationId, "c2");
  const fresh = await runProject(t, talk("{}"));
  assert.match(fresh.report.conversationId!, /^[0-9a-f]{8}-/);
});

test("a workspace holds its workflows by name", async (t) => {
  const cwd = createProject(t, {
    "workspace/workflow/hello/index.ts": createEntryModule("return input.paramValues.who;", {
      settings: `params: [{ name: "who", flag: "--who", type: "positional" }]`,
    }),
  });
  const kvStoreDir = path.join(cwd, "kv");
  const run = (workflowName: string) =>
    runWorkspaceWorkflowWithReport({ cwd, workflowName, args: ["Ada"], kvStoreDir });
  const report = await run("hello");
  assert.equal(report.result.data.output?.items[0]?.content, "Ada");
  assert.equal((await run("other")).result.data.errMessage, 'Workflow "other" does not exist.');
});
