/** The tasks of the board. Every change gives a new board and leaves the old one as it was. */

const DEFAULT_TITLE = "styled-board";

/** In the order of the columns. */
export const STATUSES = ["todo", "doing", "done"];

/**
 * The keys are the entries of STATUSES. A new column needs its name in both.
 */
export const STATUS_LABELS = { todo: "待处理", doing: "进行中", done: "已完成" };

const STARTER_TASKS = [
  {
    id: "sample-requirements",
    title: "确认需求",
    description: "明确本轮交付范围和验收标准。",
    status: "todo",
  },
  {
    id: "sample-implementation",
    title: "实现看板交互",
    description: "在看板内完成任务的新建、编辑和删除。",
    status: "doing",
  },
  {
    id: "sample-project-type",
    title: "完成项目类型设计",
    description: "Kanban 已使用独立 HTML 入口。",
    status: "done",
  },
];

/**
 * A title that is missing or blank gives the default. The starter tasks are copied, so no board
 * shares its task objects with the constant.
 */
export function createInitialState(title) {
  return {
    title: readText(title) || DEFAULT_TITLE,
    tasks: STARTER_TASKS.map(placeTask),
  };
}

/** A copy. When its column is gone, the task stands in the first one. */
export function placeTask(task) {
  return { ...task, status: STATUSES.includes(task.status) ? task.status : STATUSES[0] };
}

/**
 * The id is set after the spread, so one among the values doesn't count. A caller can pass
 * createId to get an id it knows beforehand.
 */
export function addTask(state, values, createId = () => crypto.randomUUID()) {
  const task = createTask({ ...values, id: createId() });
  return { ...state, tasks: [...state.tasks, task] };
}

/**
 * Fields that are left out keep their value, and those given replace it, even with an empty text.
 * The id stays whatever the values say. The result passes the same checks as a new task, and an
 * unknown id throws.
 */
export function updateTask(state, taskId, values) {
  const current = findTask(state, taskId);
  const task = createTask({ ...current, ...values, id: current.id });
  // Compares the objects themselves, as current comes from this very array. The task keeps its
  // place.
  return { ...state, tasks: state.tasks.map((other) => (other === current ? task : other)) };
}

export function moveTask(state, taskId, status) {
  return updateTask(state, taskId, { status });
}

export function removeTask(state, taskId) {
  const current = findTask(state, taskId);
  return { ...state, tasks: state.tasks.filter((task) => task !== current) };
}

/**
 * An unknown status throws, so an empty list means an empty column.
 */
export function tasksForStatus(state, status) {
  assertStatus(status);
  return state.tasks.filter((task) => task.status === status);
}

/**
 * The one place where tasks are checked, for new and changed ones alike. Fields it doesn't know
 * travel along in others instead of getting lost.
 */
function createTask({ id, title, description, status, ...others }) {
  assertStatus(status);
  const task = {
    ...others,
    id: readText(id),
    title: readText(title),
    description: readText(description),
    status,
  };
  if (!task.id) throw new Error("任务 ID 不能为空");
  if (!task.title) throw new Error("任务名称不能为空");
  return task;
}

function findTask(state, taskId) {
  const task = state.tasks.find(({ id }) => id === taskId);
  if (!task) throw new Error("未找到任务");
  return task;
}

function assertStatus(status) {
  if (!STATUSES.includes(status)) throw new Error(`未知任务状态：${status}`);
}

/**
 * Null and undefined become an empty text, and spaces around are cut, so a title of spaces is
 * refused as empty.
 */
function readText(value) {
  return String(value ?? "").trim();
}
