/*
 * Checks how a task board is stored, loaded and saved through a controller, with fake key-value
 * stores in place of a real one. One fake leaves calls pending in a list until the test resolves
 * or rejects them, which makes the order of reads and writes visible. The other keeps values in a
 * Map that several controllers share, as several open pages would. Delayed work goes into a set of
 * callbacks and runs when a test calls runTimers. With pending calls, a test has to wait for
 * settle before it looks at what the controller has started.
 */
import assert from "node:assert/strict";
import test from "node:test";
import { addTask, createInitialState, moveTask, removeTask, updateTask } from "../board-state.js";
import {
  createBoardStorageController,
  createBoardStorageKey,
  restoreBoardState,
  serializeBoardState,
} from "../board-storage.js";

const board = createInitialState("看板");
const moved = moveTask(board, "sample-requirements", "done");

/** 写入由测试决定何时完成；读取也是，除非测试给出了已保存的内容。 */
function createKv(values = {}) {
  const calls = [];
  // The resolve and reject functions are kept beside the key and value, so a test can finish calls
  // in any order, such as calls[1] before calls[0].
  const begin = (call) =>
    new Promise((resolve, reject) => calls.push({ ...call, resolve, reject }));
  return {
    calls,
    // The test is for the key, not for its value: a key listed with undefined answers at once as
    // nothing stored, while an unlisted key leaves a pending read in calls.
    getValue: (key) => (key in values ? Promise.resolve(values[key]) : begin({ key })),
    setValue: (key, value) => begin({ key, value }),
  };
}

/**
 * Reads of these keys answer at once, so calls holds writes alone and calls[0] is the first write.
 */
const EMPTY = {
  "kanban.board-state.v1:default": undefined,
  "kanban.board-state.v1:a": undefined,
  "kanban.board-state.v1:b": undefined,
};

/**
 * Immediates run after the queued promise callbacks, so chains whose promises are already resolved
 * have moved on by then.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

function createController(kv) {
  const statuses = [];
  const timers = new Set();
  const controller = createBoardStorageController({
    kv,
    onStatus: ({ state }) => statuses.push(state),
    // Set.add returns the set, which is truthy, so the expression yields the callback itself. It
    // doubles as the timer handle that cancel receives.
    schedule: (callback) => timers.add(callback) && callback,
    cancel: (callback) => timers.delete(callback),
  });
  // The set is cleared before settling, so a timer that the callbacks' asynchronous work schedules
  // is kept for the next runTimers.
  const runTimers = async () => {
    for (const callback of timers) callback();
    timers.clear();
    await settle();
  };
  return { ...controller, statuses, runTimers };
}

test("存储键、存储格式，以及数据损坏时的回退", () => {
  assert.equal(createBoardStorageKey(" review "), "kanban.board-state.v1:review");
  assert.equal(createBoardStorageKey(" "), "kanban.board-state.v1:default");
  const record = serializeBoardState(moved);
  assert.deepEqual(Object.keys(record), ["version", "tasks"]);
  assert.deepEqual(restoreBoardState(record, board), moved);
  // Strict equality on objects compares identity: an unknown version has to give back the fallback
  // board itself.
  assert.equal(restoreBoardState({ ...record, version: 2 }, board), board);
  // One task with an empty title is enough to reject the whole record, even though the others are
  // intact.
  const [task, ...others] = record.tasks;
  const damaged = { ...record, tasks: [{ ...task, title: "" }, ...others] };
  assert.equal(restoreBoardState(damaged, board), board);
  // An empty list is a valid board and must not be mistaken for missing data.
  assert.deepEqual(restoreBoardState({ version: 1, tasks: [] }, board).tasks, []);
});

test("所在的列已不存在的任务移到第一列，自行添加的字段会保留", () => {
  const task = { ...board.tasks[0], status: "gone", due: "2027-01-01" };
  const restored = restoreBoardState({ version: 1, tasks: [task] }, board);
  // The strict deepEqual tells a key set to undefined from a missing key, so owner has to be gone
  // from the serialized task, while the unknown field due stays.
  const edited = updateTask(restored, task.id, { title: "发布", owner: undefined });
  assert.deepEqual(serializeBoardState(edited).tasks, [{ ...task, title: "发布", status: "todo" }]);
});

test("每个配置有自己的键，过期的读取会被丢弃", async () => {
  const kv = createKv();
  const { load } = createController(kv);
  const first = load("a", board);
  await settle();
  const second = load("b", board);
  await settle();
  // The later read is answered first. When the read for "a" arrives afterwards, its load has to
  // report that it was not applied.
  kv.calls[1].resolve(serializeBoardState(moved));
  assert.deepEqual((await second).state, moved);
  kv.calls[0].resolve(undefined);
  assert.deepEqual(await first, { applied: false });
  assert.deepEqual(
    kv.calls.map(({ key }) => key),
    ["kanban.board-state.v1:a", "kanban.board-state.v1:b"],
  );
});

test("看板有了配置以后，保留之前的任务", async () => {
  // Nothing is stored under "a", so the load falls back to the tasks under the default key.
  const kv = createKv({ ...EMPTY, "kanban.board-state.v1:default": serializeBoardState(moved) });
  const { load } = createController(kv);
  assert.deepEqual((await load("a", board)).state, moved);
});

test("写入按调用顺序逐个进行", async () => {
  const kv = createKv(EMPTY);
  const { save } = createController(kv);
  // Both saves are called without waiting in between, yet the second write may begin only once the
  // first has resolved.
  const saves = [save(board), save(moved)];
  await settle();
  assert.equal(kv.calls.length, 1);
  kv.calls[0].resolve();
  await saves[0];
  await settle();
  assert.deepEqual(kv.calls[1].value, serializeBoardState(moved));
  kv.calls[1].resolve();
  await saves[1];
});

test("还有更新的保存在等待时，不显示已保存", async () => {
  const kv = createKv(EMPTY);
  const { save, scheduleSave, statuses, runTimers } = createController(kv);
  const saved = save(board);
  await settle();
  // The newer state is still waiting for its timer when the first write finishes, so the status
  // has to stay at "saving" until the second write is done.
  scheduleSave(moved);
  kv.calls[0].resolve();
  await saved;
  assert.equal(statuses.at(-1), "saving");
  await runTimers();
  kv.calls[1].resolve();
  await settle();
  assert.equal(statuses.at(-1), "saved");
});

test("保存失败的内容会保留，并可以重试", async () => {
  const kv = createKv(EMPTY);
  const { save, retrySave, statuses } = createController(kv);
  const saved = save(moved);
  await settle();
  kv.calls[0].reject(new Error());
  await assert.rejects(saved, { message: "看板保存失败" });
  assert.equal(statuses.at(-1), "error");
  // No state is passed in: the controller has to remember the failed one and write the same value
  // again.
  const retried = retrySave();
  await settle();
  kv.calls[1].resolve();
  await retried;
  assert.deepEqual(kv.calls[1].value, kv.calls[0].value);
  assert.equal(statuses.at(-1), "saved");
});

test("切换配置后返回，仍然保留失败的保存", async () => {
  const kv = createKv(EMPTY);
  const { load, save, retrySave } = createController(kv);
  await load("a", board);
  const saved = save(moved);
  await settle();
  kv.calls[0].reject(new Error());
  await assert.rejects(saved);
  await load("b", board);
  // The store is still empty, so the moved board can come only from what the controller kept for
  // "a" after the failure.
  const back = await load("a", board);
  assert.deepEqual([back.saveFailed, back.state], [true, moved]);
  const retried = retrySave();
  await settle();
  kv.calls[1].resolve();
  await retried;
  assert.deepEqual(
    kv.calls.map(({ key }) => key),
    ["kanban.board-state.v1:a", "kanban.board-state.v1:a"],
  );
});

/** 每次打开都是另一个页面，保存的是同一个看板。 */
function createSharedBoard() {
  // Lives outside the returned function, so each page has its own controller but reads and writes
  // the same values.
  const stored = new Map();
  const kv = {
    getValue: async (key) => stored.get(key),
    setValue: async (key, value) => void stored.set(key, value),
  };
  return async () => {
    const controller = createController(kv);
    return { ...controller, state: (await controller.load("a", board)).state };
  };
}

/**
 * The last argument supplies the id, which makes the new task's id and title the same predictable
 * word.
 */
const add = (state, id) => addTask(state, { title: id, status: "todo" }, () => id);

test("两个页面各自保存时，彼此的改动都会保留", async () => {
  const open = createSharedBoard();
  const readTasks = async () =>
    (await open()).state.tasks.map(({ id, status }) => `${id} ${status}`);
  // Both pages load before either saves, so each one's state lacks what the other adds.
  const [mine, theirs] = [await open(), await open()];

  await theirs.save(removeTask(add(theirs.state, "theirs"), "sample-project-type"));
  const added = add(mine.state, "mine");
  // This state still contains sample-project-type and knows nothing of the other page's task. The
  // merge must neither bring back the first nor drop the second.
  await mine.save(added);
  const expected = ["sample-requirements todo", "sample-implementation doing", "theirs todo"];
  assert.deepEqual(await readTasks(), [...expected, "mine todo"]);

  const later = await open();
  const noted = updateTask(later.state, "sample-implementation", { description: "说明" });
  await later.save(removeTask(moveTask(noted, "sample-requirements", "done"), "mine"));
  // This page still lists its own task, which another page has since removed. Only the move is new
  // here, so the task stays removed, and the note on the same task survives beside the new status.
  await mine.save(moveTask(added, "sample-implementation", "done"));
  assert.deepEqual(await readTasks(), [
    "sample-requirements done",
    "sample-implementation done",
    "theirs todo",
  ]);
  assert.equal((await open()).state.tasks[1].description, "说明");
});

test("两个页面都改了同一任务的说明时，各自写下的行都会保留", async () => {
  const open = createSharedBoard();
  const write = async ({ save, state }, ...lines) => {
    await save(updateTask(state, "sample-requirements", { description: lines.join("\n") }));
    return (await open()).state.tasks[0].description.split("\n");
  };
  await write(await open(), "问价", "无人接听");
  const [mine, theirs] = [await open(), await open()];
  await write(theirs, "问价", "无人接听", "", "周一再问");
  // Both pages start from two lines. This page replaced the first, so the old wording goes; the
  // other page's remaining lines come first, then this page's new ones. The repeated last line
  // counts as an addition although the same text is already there.
  const merged = ["无人接听", "", "周一再问", "问价：八折", "无人接听"];
  assert.deepEqual(await write(mine, "问价：八折", "无人接听", "无人接听"), merged);
});

test("同时保存而被覆盖的改动，稍后会补上", async () => {
  const open = createSharedBoard();
  const pages = [await open(), await open(), await open()];
  const ids = ["one", "two", "three"];
  const added = pages.map(({ state }, index) => add(state, ids[index]));
  // The three saves overlap, so one page's write can replace another's. The timers run afterwards
  // give each page the chance to put its change back.
  await Promise.all(pages.map(({ save }, index) => save(added[index])));
  await pages[0].save(moveTask(added[0], "sample-requirements", "done"));
  for (const { runTimers } of pages) await runTimers();
  const { tasks } = (await open()).state;
  assert.equal(tasks[0].status, "done");
  // The board starts with three sample tasks, so the added ones begin at index 3. Sets are
  // compared because their order is left open.
  assert.deepEqual(new Set(tasks.slice(3).map(({ id }) => id)), new Set(ids));
});

test("电脑休眠后，不会撤销别人在此期间的改动", async (context) => {
  // Only Date is mocked; settle still needs the real setImmediate.
  context.mock.timers.enable({ apis: ["Date"] });
  const open = createSharedBoard();
  const mine = await open();
  await mine.save(moveTask(mine.state, "sample-requirements", "doing"));
  const theirs = await open();
  await theirs.save(moveTask(theirs.state, "sample-requirements", "done"));
  // A minute passes before this page's pending timer runs. By then its "doing" is old, and must
  // not replace the "done" saved by the other page.
  context.mock.timers.tick(60_000);
  await mine.runTimers();
  assert.equal((await open()).state.tasks[0].status, "done");
});

test("页面上的任务顺序会保留，直到别人也改了顺序", async () => {
  const open = createSharedBoard();
  const readOrder = ({ tasks }) => tasks.map(({ id }) => id);
  const putFirst = (state, id) => {
    // addTask appends, so the new task is taken from the end and put in front.
    const { tasks } = add(state, id);
    return { ...state, tasks: [tasks.at(-1), ...state.tasks] };
  };
  const [mine, theirs] = [await open(), await open()];
  const ordered = putFirst(mine.state, "mine");
  await mine.save(ordered);
  assert.deepEqual(readOrder((await open()).state), readOrder(ordered));
  await theirs.save(putFirst(theirs.state, "theirs"));
  // Now both pages have changed the order: the stored one stands, and the task from the second
  // page goes to the end.
  assert.deepEqual(readOrder((await open()).state), [...readOrder(ordered), "theirs"]);
});

test("看板上自行添加的数据会保留", async () => {
  const stored = { ...serializeBoardState(board), goal: "发布" };
  const kv = createKv({ "kanban.board-state.v1:default": stored });
  const { load, save } = createController(kv);
  await load(undefined, board);
  const saved = save(moved);
  await settle();
  // The field goal is no part of the serialized board, so it has to be carried over from the
  // loaded record.
  assert.deepEqual(kv.calls[0].value, { ...stored, ...serializeBoardState(moved) });
  kv.calls[0].resolve();
  await saved;
});

test("无法读取的内容在覆盖之前先另存", async () => {
  const damaged = { version: 2, tasks: "?" };
  const kv = createKv({ "kanban.board-state.v1:default": damaged });
  const { load, save } = createController(kv);
  await load(undefined, board);
  const saved = save(moved);
  await settle();
  assert.deepEqual(
    [kv.calls[0].key, kv.calls[0].value],
    ["kanban.board-state.v1:default.unreadable", damaged],
  );
  // The board is written only after the copy of the unreadable content has been stored, so a
  // second call has to appear here.
  kv.calls[0].resolve();
  await settle();
  kv.calls[1].resolve();
  await saved;
});
