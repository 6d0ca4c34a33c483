/*
 * Tests the changes of the board on plain objects, without a page or storage. The first test looks
 * at the starting board, the second sends one task through adding, editing, moving and removing,
 * and the third expects the messages of two refused changes.
 */
import assert from "node:assert/strict";
import test from "node:test";
import {
  addTask,
  createInitialState,
  moveTask,
  removeTask,
  tasksForStatus,
  updateTask,
} from "../board-state.js";

test("初始看板保留标题，并包含示例任务", () => {
  const state = createInitialState(" 交付看板 ");
  assert.equal(state.title, "交付看板");
  assert.equal(state.tasks.length, 3);
  assert.deepEqual(
    tasksForStatus(state, "todo").map(({ title }) => title),
    ["确认需求"],
  );
});

test("新建、编辑、移动和删除都不改变原来的看板", () => {
  const initial = createInitialState();
  const values = { title: " 发布 ", description: "说明", status: "todo" };
  // A fixed id in place of a random one, so the next steps can name the task.
  const added = addTask(initial, values, () => "task-1");
  const edited = updateTask(added, "task-1", { status: "doing", description: "" });
  const moved = moveTask(edited, "task-1", "done");
  const removed = removeTask(moved, "task-1");
  assert.equal(initial.tasks.length, 3);
  assert.equal(added.tasks.at(-1).description, "说明");
  // The title was left out of the edit and stays, trimmed when it was added. The empty description
  // was given, so it replaces the old one.
  assert.deepEqual(edited.tasks.at(-1), {
    id: "task-1",
    title: "发布",
    description: "",
    status: "doing",
  });
  // The moved task and the sample that stood there from the start.
  assert.equal(tasksForStatus(moved, "done").length, 2);
  assert.deepEqual(removed, initial);
});

test("拒绝空白名称和未知状态", () => {
  const state = createInitialState();
  assert.throws(() => addTask(state, { title: " ", status: "todo" }), {
    message: "任务名称不能为空",
  });
  assert.throws(() => moveTask(state, "sample-requirements", "blocked"), {
    message: "未知任务状态：blocked",
  });
});
