import { state } from "./state.ts";

/**
 * Runs the tasks that change one file or folder one after another; a failed one does not stop the
 * next. A task must not wait for another turn on the same path.
 */
export async function inTurn<Result>(
  changedPath: string,
  task: () => Result | Promise<Result>,
): Promise<Result> {
  const { lastTasks } = state;
  const previous = lastTasks.get(changedPath);
  const run = async () => {
    await previous?.catch(() => {}); // Whoever asked for it has been told.
    return task();
  };
  const current = run();
  lastTasks.set(changedPath, current);
  try {
    return await current;
  } finally {
    if (lastTasks.get(changedPath) === current) lastTasks.delete(changedPath);
  }
}
