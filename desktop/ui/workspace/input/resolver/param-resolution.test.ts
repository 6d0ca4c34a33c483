import assert from "node:assert/strict";
import { beforeEach, mock, test } from "node:test";
import type { WorkflowParamResolveRequest, WorkflowParamResolveResult } from "orvanta";
import { ParamResolution, type ParamResolverOptions } from "./param-resolution.ts";

/** One question as the project's code gets it, and the ways in which that ends. */
interface Question {
  request: WorkflowParamResolveRequest;
  signal: AbortSignal;
  answer(result?: WorkflowParamResolveResult): Promise<void>;
  fail(message: string): Promise<void>;
}

let questions: Question[];
let form: ParamResolverOptions;
let resolution: ParamResolution;

/** What the resolver changes, as a form takes it over. */
let onApplied: (result: WorkflowParamResolveResult) => boolean;

function show(change: Partial<ParamResolverOptions> = {}): void {
  form = { ...form, ...change };
  resolution.update(form);
}

const type = (draftText: string) => show({ draftText, args: draftText.split(" ") });
const triggers = () => questions.map(({ request }) => request.trigger);
const settle = () => new Promise<void>((resolve) => setImmediate(resolve));

beforeEach(() => {
  mock.timers.reset();
  mock.timers.enable({ apis: ["setTimeout", "Date"] });
  questions = [];
  onApplied = () => false;
  resolution = new ParamResolution();
  form = {
    args: [],
    draftText: "",
    inputMode: "form",
    signature: "tea",
    onApplyResult: (result) => onApplied(result),
    onResolveParams: (request, { signal }) =>
      new Promise((resolve, reject) =>
        questions.push({
          request,
          signal,
          answer: (result = { params: {} }) => (resolve(result), settle()),
          fail: (message) => (reject(new Error(message)), settle()),
        }),
      ),
  };
});

test("a form asks at once, then after a pause in typing, and drops what nobody waits for", async () => {
  show();
  mock.timers.tick(0);
  assert.deepEqual(triggers(), [{ kind: "init" }]);
  await questions[0]!.answer();
  for (let key = 0; key < 20; key += 1) {
    resolution.notifyParamChange("city");
    type(`--city ${"x".repeat(key)}`);
    mock.timers.tick(100);
  }
  assert.equal(questions.length, 1);
  mock.timers.tick(150);
  assert.deepEqual(triggers()[1], { kind: "param", paramName: "city" });
  assert.equal(questions[1]!.request.draftText, `--city ${"x".repeat(19)}`);

  resolution.notifyParamChange("day");
  assert.equal(questions[1]!.signal.aborted, true);
  await questions[1]!.fail("late");
  assert.deepEqual(resolution.store.getState(), { states: {}, loading: true });
  mock.timers.tick(250);
  resolution.close();
  assert.equal(questions[2]!.signal.aborted, true);
});

test("until it has answered, the resolver is asked for everything, and no faster than the user types", async () => {
  show();
  mock.timers.tick(0);
  await questions[0]!.fail("no tea");
  assert.match(String(resolution.store.getState().error), /no tea/);
  resolution.retry();
  assert.match(String(resolution.store.getState().error), /no tea/);
  mock.timers.tick(0);
  resolution.notifyParamChange("tea");
  mock.timers.tick(249);
  assert.equal(questions.length, 2);
  mock.timers.tick(1);
  assert.deepEqual(triggers(), Array(3).fill({ kind: "init" }));
  await questions[2]!.answer({ params: { milk: { visible: false } } });
  assert.deepEqual(resolution.store.getState().states, { milk: { visible: false, options: {} } });

  resolution.notifyParamChange("tea");
  mock.timers.tick(250);
  await questions[3]!.fail("no milk");
  resolution.retry();
  mock.timers.tick(0);
  assert.deepEqual(triggers()[4], { kind: "param", paramName: "tea" });

  await questions[4]!.fail("still no milk");
  show();
  mock.timers.tick(0);
  assert.equal(questions.length, 5);
});

test("a resolver that fails and changes its project is asked less and less", async () => {
  show({ files: [] });
  mock.timers.tick(0);
  const readProjectAnew = () => show({ files: [] });
  for (const seconds of [1, 2, 4]) {
    // Before it fails or after.
    if (seconds === 2) readProjectAnew();
    await questions.at(-1)!.fail("no tea");
    for (let change = 0; change < 3; change += 1) readProjectAnew();
    const count = questions.length;
    mock.timers.tick(seconds * 1000 - 1);
    assert.deepEqual([questions.length, resolution.store.getState().loading], [count, false]);
    mock.timers.tick(1);
    assert.equal(questions.length, count + 1);
  }
  // What changes later, somebody else has changed.
  await questions[3]!.fail("no tea");
  mock.timers.tick(10_000);
  readProjectAnew();
  mock.timers.tick(0);
  assert.equal(questions.length, 5);
});

test("while an input method is writing, neither question nor answer comes between", async () => {
  let isWriting = true;
  resolution = new ParamResolution(() => isWriting);
  const wait = async () => (mock.timers.tick(250), settle());
  show();
  for (let pauses = 0; pauses < 4; pauses += 1) await wait();
  assert.equal(questions.length, 0);
  isWriting = false;
  await wait();
  isWriting = true;
  await questions[0]!.answer({ params: { milk: { visible: false } } });
  await wait();
  assert.deepEqual(resolution.store.getState(), { states: {}, loading: true });
  isWriting = false;
  await wait();
  assert.equal(resolution.store.getState().states["milk"]?.visible, false);
});

test("what an answer writes into the form is not asked about, and the next change is", async () => {
  show({ resolveOnInput: true });
  mock.timers.tick(0);
  // It changes a value that the text doesn't name.
  onApplied = () => true;
  await questions[0]!.answer();
  show();
  type("--city Rome");
  mock.timers.tick(250);
  assert.deepEqual(triggers()[1], { kind: "input" });
  onApplied = () => true;
  await questions[1]!.answer();
  type("--city Roma");
  mock.timers.tick(1000);
  assert.deepEqual([questions.length, resolution.store.getState().loading], [2, false]);
});

test("an answer to other typed arguments is asked again", async () => {
  show({ inputMode: "raw" });
  mock.timers.tick(0);
  type("--tea");
  await questions[0]!.answer({ params: { tea: { visible: false } } });
  assert.deepEqual(resolution.store.getState(), { states: {}, loading: true });
  mock.timers.tick(200);
  type("--tea mint");
  mock.timers.tick(200);
  assert.equal(questions.length, 1);
  mock.timers.tick(50);
  assert.deepEqual(questions[1]!.request.args, ["--tea", "mint"]);
});

test("other parameters begin anew, and without a resolver nothing is left", async () => {
  show();
  mock.timers.tick(0);
  await questions[0]!.answer({ params: { milk: { disabled: true } } });
  show({ signature: "coffee" });
  assert.deepEqual(resolution.store.getState(), { states: {}, loading: true });
  mock.timers.tick(0);
  assert.deepEqual(triggers()[1], { kind: "init" });
  show({ onResolveParams: undefined });
  await questions[1]!.answer({ params: { milk: { disabled: true } } });
  assert.deepEqual(resolution.store.getState(), { states: {}, loading: false });
});
