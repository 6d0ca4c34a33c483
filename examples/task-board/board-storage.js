/** Keeps the tasks among the project's own data, for each configuration of the board apart. */
import { placeTask } from "./board-state.js";

export const BOARD_STORAGE_KEY_PREFIX = "kanban.board-state.v1:";
export const BOARD_STORAGE_VERSION = 1;

export function createBoardStorageKey(configurationId) {
  return BOARD_STORAGE_KEY_PREFIX + (String(configurationId ?? "").trim() || "default");
}

/** Without what is undefined, which not every host takes. */
const copy = (value) => JSON.parse(JSON.stringify(value));

/** Without the title, which comes from the configuration. */
export function serializeBoardState({ tasks }) {
  return copy({ version: BOARD_STORAGE_VERSION, tasks });
}

/** The given board with the stored tasks, or as it is when those can't be read. */
export function restoreBoardState(value, fallbackState) {
  if (!isBoardRecord(value)) return fallbackState;
  return { ...fallbackState, tasks: value.tasks.map(placeTask) };
}

function isBoardRecord(value) {
  return (
    value?.version === BOARD_STORAGE_VERSION &&
    Array.isArray(value.tasks) &&
    value.tasks.every(isTask)
  );
}

function isTask(value) {
  const isFilled = (text) => typeof text === "string" && text.trim() !== "";
  return (
    isFilled(value?.id) &&
    isFilled(value.title) &&
    typeof value.description === "string" &&
    isFilled(value.status)
  );
}

/**
 * Of notes that both have changed, the stored lines stay, except those that this page has taken out, and its new ones
 * follow. Merging them again changes nothing.
 */
function mergeNotes(before, mine, stored) {
  if (stored === before) return mine;
  const readLines = (text) => (text ? text.split("\n") : []);
  const [known, own, theirs] = [before, mine, stored].map(readLines);
  const count = (lines, line) => lines.filter((other) => other === line).length;
  const kept = theirs.filter((line) => own.includes(line) || !known.includes(line));
  // The same line may be written once more.
  const added = own.filter((line, index) => {
    const isNew = count(own, line) > count(known, line);
    return isNew && count(own.slice(0, index), line) >= count(kept, line);
  });
  return [...kept, ...added].join("\n");
}

const isSame = (one, other) => JSON.stringify(one) === JSON.stringify(other);

/** What others have stored, with the fields that are new on this page. */
function mergeFields(before, mine, stored) {
  const names = Object.keys({ ...before, ...mine });
  const changed = names.filter((name) => !isSame(mine[name], before[name]));
  return { ...stored, ...Object.fromEntries(changed.map((name) => [name, mine[name]])) };
}

/** What others have stored meanwhile, with what this page has changed since it knew the board as `before`. */
function mergeBoards(before, mine, stored) {
  const find = (board, id) => board.tasks.find((task) => task.id === id);
  const isDeleted = ({ id }) => find(before, id) && !find(mine, id);
  const merge = (task) => {
    const known = find(before, task.id);
    const theirs = known && find(stored, task.id);
    if (!theirs) return task;
    const description = mergeNotes(known.description, task.description, theirs.description);
    return { ...mergeFields(known, task, theirs), description };
  };

  const kept = stored.tasks.filter((task) => !isDeleted(task));
  const changed = mine.tasks.filter((task) => !isSame(task, find(before, task.id))).map(merge);
  const readOrder = (board) => board.tasks.map(({ id }) => id);
  // This page's order counts until others have changed it, too.
  const ordered = isSame(readOrder(stored), readOrder(before)) ? mine.tasks : [];
  // Of two with the same id the later one counts, in the place of the first.
  const tasks = new Map([...ordered, ...kept, ...changed].map((task) => [task.id, task]));
  return copy({ ...mergeFields(before, mine, stored), tasks: [...tasks.values()] });
}

/** So long after a save this page looks whether it is still there: twice, as some are far from the server. */
const LOOKS_MS = [1000, 3000];

const FAILED_SAVE = { state: "error", message: "保存失败，可重试" };

/**
 * Reads and writes boards, one write after the other. What could not be written is kept until it is, also
 * while another configuration is shown.
 */
export function createBoardStorageController({
  kv,
  delay = 300,
  onStatus = () => {},
  schedule = (callback, wait) => setTimeout(callback, wait),
  cancel = (handle) => clearTimeout(handle),
} = {}) {
  let key = createBoardStorageKey();
  /** Grows with every load: answers to an earlier one come too late. */
  let generation = 0;
  let lastVersion = 0;
  let waiting;
  let timer;
  let lastWrite = Promise.resolve();
  const newestVersions = new Map();
  const failedSaves = new Map();
  /** The boards as this page knew them when it last read or saved them, by key. */
  const knownBoards = new Map();

  const tell = (state, message) => onStatus({ state, message });

  async function load(configurationId, fallbackState) {
    flush().catch(() => {});
    await lastWrite;
    const current = ++generation;
    key = createBoardStorageKey(configurationId);
    if (!kv) {
      tell("unavailable", "当前宿主未提供持久化存储");
      return { applied: true, state: fallbackState, stored: false };
    }
    const failed = failedSaves.get(key);
    if (failed) {
      onStatus(FAILED_SAVE);
      const state = restoreBoardState(failed.value, fallbackState);
      return { applied: true, state, stored: false, saveFailed: true };
    }
    tell("loading", "正在加载");
    try {
      let value = await kv.getValue(key);
      if (current !== generation) return { applied: false };
      // A board that gets its first configuration brings its tasks along.
      value ??= await kv.getValue(createBoardStorageKey());
      if (current !== generation) return { applied: false };
      const stored = value !== undefined;
      const state = restoreBoardState(value, fallbackState);
      knownBoards.set(key, serializeBoardState(state));
      tell("saved", stored ? "已恢复" : "尚未保存");
      return { applied: true, state, stored };
    } catch {
      if (current !== generation) return { applied: false };
      tell("error", "加载失败，可重试");
      return { applied: true, state: fallbackState, stored: false, loadFailed: true };
    }
  }

  function createSave(state) {
    return createRecord(key, serializeBoardState(state));
  }

  function createRecord(recordKey, value) {
    const record = { key: recordKey, value, generation, version: ++lastVersion };
    newestVersions.set(recordKey, record.version);
    return record;
  }

  function scheduleSave(state) {
    if (!kv) return tell("unavailable", "当前宿主未提供持久化存储");
    cancel(timer);
    failedSaves.delete(key);
    waiting = createSave(state);
    tell("saving", "保存中");
    timer = schedule(() => flush().catch(() => {}), delay);
  }

  async function save(state) {
    if (!kv) return;
    cancel(timer);
    waiting = undefined;
    failedSaves.delete(key);
    await write(createSave(state));
  }

  /** Writes at once what waits; settles when everything is written. */
  function flush() {
    cancel(timer);
    const record = waiting;
    waiting = undefined;
    return record ? write(record) : lastWrite;
  }

  async function retrySave() {
    const failed = failedSaves.get(key);
    if (!failed) return;
    const record = createRecord(key, failed.value);
    failedSaves.set(key, record);
    await write(record);
  }

  function write(record) {
    const written = lastWrite.then(() => writeNow(record));
    lastWrite = written.catch(() => {});
    return written;
  }

  /** Another page may have saved the same board since this one knew it as `before`. */
  async function store(key, before, value) {
    const stored = await kv.getValue(key);
    if (isBoardRecord(stored)) value = mergeBoards(before, value, stored);
    // Somebody may still make sense of it.
    else if (stored !== undefined) await kv.setValue(`${key}.unreadable`, stored);
    if (!isSame(value, stored)) await kv.setValue(key, value);
  }

  /** Others may have read the board before this page wrote it, and write it afterwards. */
  function lookLater(key, before) {
    const savedAt = Date.now();
    for (const wait of LOOKS_MS) {
      schedule(() => {
        // The computer has slept, and others have gone on.
        if (Date.now() > savedAt + 2 * wait) return;
        const look = () => store(key, before, knownBoards.get(key));
        lastWrite = lastWrite.then(look).catch(() => {});
      }, wait);
    }
  }

  async function writeNow(record) {
    const isNewestOfKey = () => newestVersions.get(record.key) === record.version;
    const isShown = () =>
      record.generation === generation && record.key === key && record.version === lastVersion;
    const before = knownBoards.get(record.key);
    tell("saving", "保存中");
    try {
      await store(record.key, before, record.value);
    } catch {
      if (isNewestOfKey()) failedSaves.set(record.key, record);
      if (isNewestOfKey() && isShown()) onStatus(FAILED_SAVE);
      throw new Error("看板保存失败");
    }
    knownBoards.set(record.key, record.value);
    lookLater(record.key, before);
    if (isNewestOfKey()) failedSaves.delete(record.key);
    if (isShown()) tell("saved", "已保存");
  }

  return { load, scheduleSave, save, flush, retrySave };
}
