/*
 * Hands requests about a project's schedules to one `ServerSchedules` that belongs to the server's
 * state. The first request for any of these endpoints loads its module and creates it, and later
 * ones wait for the same promise. The endpoints themselves only take ids, body and limit out of
 * the request.
 */
import type { Endpoint, EndpointRequest } from "../endpoint.ts";
import type { ServerSchedules } from "../projects/schedules.ts";
import { readOwnKey } from "./account.ts";

/** Most who start a server have no schedules. */
function openSchedules({ request, state }: EndpointRequest): Promise<ServerSchedules> {
  // Only the origin of the request that creates the schedules is used; later ones are worked out
  // and dropped.
  const { origin } = new URL(request.url);
  // The promise is stored, not its result, and before the import is done. Two requests at the same
  // time therefore share one object, where storing it after an `await` could create two.
  return (state.schedules ??= import("../projects/schedules.ts").then(
    ({ ServerSchedules }) => new ServerSchedules(state, origin),
  ));
}

export const listSchedules: Endpoint = async (context) =>
  (await openSchedules(context)).list(context.params.workflowId!);

export const createSchedule: Endpoint = async (context) => {
  // Creating is the one step here that needs the account, which is passed on beside the project.
  const { userId } = readOwnKey(context);
  const schedules = await openSchedules(context);
  return schedules.create(context.params.workflowId!, userId, await context.request.json());
};

export const updateSchedule: Endpoint = async (context) => {
  const { workflowId, scheduleId } = context.params;
  const schedules = await openSchedules(context);
  return schedules.update(workflowId!, scheduleId!, await context.request.json());
};

export const deleteSchedule: Endpoint = async (context) => {
  const { workflowId, scheduleId } = context.params;
  (await openSchedules(context)).delete(workflowId!, scheduleId!);
  return { deleted: true };
};

export const runScheduleNow: Endpoint = async (context) => {
  const { workflowId, scheduleId } = context.params;
  return (await openSchedules(context)).runNow(workflowId!, scheduleId!);
};

/** Newest first. */
export const listScheduleFires: Endpoint = async (context) => {
  const { workflowId, scheduleId } = context.params;
  // Without a limit there are at most 50 to ask for; `limit=5` asks for 5.
  const limit = Number(context.query.get("limit") ?? 50);
  return (await openSchedules(context)).listFires(workflowId!, scheduleId!, limit);
};
