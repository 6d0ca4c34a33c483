/*
 * Finds an operation by name, runs it and shapes the outcome as FAILURE_CONVENTIONS says. Schedule
 * and kanban operations answer with a record that has `ok`; the others give the bare value, and
 * throw only failures that have no translation. An unknown name throws under every convention.
 */
import { explainDiskFailure } from "@orvanta/shared/errors";
import { createKanbanBridgeError } from "@orvanta/shared/kanban-project";
import type { HostHandlers, HostOperations } from "./contract.ts";
import { FAILURE_CONVENTIONS } from "./failure-conventions.ts";
import { runLocalWorkflowScheduleIpc, serializeOrvantaI18nIpcFailure } from "./failures.ts";

function isOperation(handlers: HostHandlers, name: string): name is keyof HostOperations {
  // Own properties only, so that an inherited name such as "toString" is not taken for an
  // operation.
  return Object.hasOwn(handlers, name);
}

/** Runs one operation for a page. What is thrown here reaches the page as its message alone. */
export async function answerOperation(
  handlers: HostHandlers,
  name: string,
  args: unknown[],
): Promise<unknown> {
  if (!isOperation(handlers, name)) throw new Error(`The host has no operation "${name}".`);
  const run = async () => {
    try {
      return await (handlers[name] as (...args: unknown[]) => unknown)(...args);
    } catch (error) {
      // Done inside `run`, so each convention below receives the error already explained.
      throw explainDiskFailure(error);
    }
  };
  switch (FAILURE_CONVENTIONS[name]) {
    case "schedule":
      return runLocalWorkflowScheduleIpc(run);
    case "kanban":
      try {
        return { ok: true, value: await run() };
      } catch (error) {
        return { ok: false, error: createKanbanBridgeError(error) };
      }
    default:
      try {
        return await run();
      } catch (error) {
        const failure = serializeOrvantaI18nIpcFailure(error);
        if (failure) return failure;
        throw error;
      }
  }
}
