/** The schedules of a server: published versions that run by themselves. */
import { randomUUID } from "node:crypto";
import { describeError } from "@orvanta/shared/errors";
import {
  getNextWorkflowScheduleOccurrence,
  parseWorkflowScheduleInput,
  type WorkflowScheduleInput,
} from "@orvanta/shared/schedules";
import { inspectLocalWorkflowStructure } from "orvanta";
import { localWorkflowInputsToArgs } from "../../../desktop/host/schedules/index.ts";
import type {
  LocalDesktopStore,
  WorkflowScheduleClaim,
  WorkflowScheduleFire,
  WorkflowScheduleRecord,
} from "../../../desktop/host/store/index.ts";
import { ApiFailure, type EndpointRequest } from "../endpoint.ts";
import { openRecords } from "../records.ts";
import type { ServerState } from "../state.ts";
import { runRelease } from "./remote-run.ts";
import { resolveTarget } from "./store.ts";

const TICK_MS = 1000;
const MISSED_AFTER_MS = 60_000;

/**
 * Keeps schedules in the records and starts their fires, by the clock or on demand. Both ways
 * obtain a claim from the records and pass it to #start, which hands it to #run; from there a fire
 * runs like a release that a client has asked for.
 */
export class ServerSchedules {
  readonly #state: ServerState;
  readonly #records: LocalDesktopStore;
  /** Where the runs of schedules reach the server, which have no request of a user. */
  readonly #origin: string;

  constructor(state: ServerState, origin: string) {
    this.#state = state;
    this.#records = openRecords(state);
    this.#origin = origin;
    // The timer alone doesn't keep the process alive, and once the server closes, it claims no
    // more fires.
    const timer = setInterval(() => this.#tick(), TICK_MS).unref();
    state.closing.addEventListener("abort", () => clearInterval(timer));
  }

  list(workflowId: string): WorkflowScheduleRecord[] {
    return this.#records.listWorkflowSchedules(workflowId);
  }

  create(workflowId: string, createdByUserId: string, value: unknown): WorkflowScheduleRecord {
    const input = parseWorkflowScheduleInput(value);
    // Called for its checks alone, and the arguments are dropped: an unknown version or entrypoint
    // fails now and not at the first fire.
    this.#createArguments(workflowId, input);
    const now = new Date().toISOString();
    return this.#records.createWorkflowSchedule({
      ...input,
      id: randomUUID(),
      workflowId,
      createdByUserId,
      nextFireAt: readNextFire(input),
      createdAt: now,
      updatedAt: now,
    });
  }

  update(workflowId: string, scheduleId: string, value: unknown): WorkflowScheduleRecord {
    const input = parseWorkflowScheduleInput(value);
    // A disabled schedule isn't checked, so one whose version can't run any more can still be
    // switched off.
    if (input.enabled) this.#createArguments(workflowId, input);
    const updatedAt = new Date().toISOString();
    const change = { workflowId, scheduleId, input, nextFireAt: readNextFire(input), updatedAt };
    const updated = this.#records.updateWorkflowSchedule(change);
    if (updated === "active_fire") throw new ApiFailure(409, "The schedule is running.");
    // An undefined result means that the records know no such schedule; failToFind throws, so the
    // return type stays a record.
    return updated ?? failToFind(scheduleId);
  }

  delete(workflowId: string, scheduleId: string): void {
    const answer = this.#records.deleteWorkflowSchedule(workflowId, scheduleId);
    if (answer === "active_fire") throw new ApiFailure(409, "The schedule is running.");
    if (answer === "not_found") failToFind(scheduleId);
  }

  /**
   * Takes the same path as a due fire and returns the fire while its run goes on. Where nothing
   * could be claimed, the answer is a 404.
   */
  runNow(workflowId: string, scheduleId: string): WorkflowScheduleFire {
    const claim = this.#records.createImmediateWorkflowScheduleFire(workflowId, scheduleId);
    return this.#start(claim) ?? failToFind(scheduleId);
  }

  listFires(workflowId: string, scheduleId: string, limit: number): WorkflowScheduleFire[] {
    return this.#records.listWorkflowScheduleFires({ workflowId, scheduleId, limit });
  }

  #tick(): void {
    // A function, so that each claim is made with the present time.
    const due = () =>
      this.#records.claimNextWorkflowScheduleFire({
        now: new Date(),
        missedAfterMs: MISSED_AFTER_MS,
      });
    // The claims are made in turn, but the runs aren't waited for, so several can go on at once. A
    // fire that was merely advanced keeps the loop going too.
    while (this.#start(due())) {
      // One after the other, until nothing is due.
    }
  }

  /**
   * Three outcomes: nothing to do gives undefined, an advanced schedule gives its fire without a
   * run, and a claim starts a run in the background and gives its fire at once.
   */
  #start(result: WorkflowScheduleClaim): WorkflowScheduleFire | undefined {
    if (result.kind === "none") return undefined;
    if (result.kind === "advanced") return result.fire;
    const { schedule, fire } = result.claim;
    void this.#run(schedule, fire);
    return fire;
  }

  /** The end of a run is told to its fire by whoever keeps the runs. */
  async #run(schedule: WorkflowScheduleRecord, fire: WorkflowScheduleFire): Promise<void> {
    const { workflowId, entrypointId, resolvedTarget: target } = schedule;
    const fireId = fire.id;
    // Serves failures alone. A run that comes to its end is settled by keepRun, which passes its
    // record to the schedule records.
    const finish = (status: WorkflowScheduleFire["status"], failure: unknown) => {
      const reason = describeError(failure);
      // After the server has begun to close, nothing more is written to the fire; keepRun holds to
      // the same rule.
      if (this.#state.closing.aborted) return;
      this.#records.finishWorkflowScheduleFire({ fireId, status, reason });
    };
    this.#records.markWorkflowScheduleFireRunning(fireId);
    let args: string[];
    try {
      // Made anew for each fire, since the version may have changed or gone after the schedule was
      // saved. A failure here counts as skipped, because no run has started.
      args = this.#createArguments(workflowId, schedule);
    } catch (failure) {
      return finish("skipped_invalid_target", failure);
    }
    // Stands in for the request that runRelease expects. Its address tells the process where the
    // server is, and as it has no locale header, the run speaks "en".
    const context: EndpointRequest = {
      request: new Request(this.#origin),
      params: { workflowId },
      query: new URLSearchParams(),
      state: this.#state,
    };
    try {
      // The progress has to be read to the end: nothing starts before the first read, and leaving
      // early would kill the process. The run takes the id that its fire already carries.
      for await (const _ of runRelease(context, { target, args, entrypointId }, fire.runId)) {
        // Nobody looks on.
      }
    } catch (failure) {
      finish("failed", failure);
    }
  }

  /** Fails where the version can't run like that. */
  #createArguments(workflowId: string, input: WorkflowScheduleInput): string[] {
    const { resolvedTarget, entrypointId, paramValues } = input;
    // These two names can stand for other sources tomorrow, while a schedule is tied to one
    // version.
    if (["draft", "latest"].includes(resolvedTarget)) {
      throw new ApiFailure(400, "Server workflow schedules require an exact published version.");
    }
    const { folder } = resolveTarget(this.#state, workflowId, resolvedTarget);
    const { entrypoints } = inspectLocalWorkflowStructure({ workflowDir: folder });
    const entrypoint = entrypoints?.find(({ id }) => id === entrypointId);
    if (!entrypoint) {
      const message = `Unknown entrypoint "${entrypointId}" for workflow "${workflowId}".`;
      throw new ApiFailure(400, message);
    }
    return localWorkflowInputsToArgs(workflowId, paramValues, entrypoint.params ?? []);
  }
}

/**
 * The first occurrence after the present moment, so an update counts from now and not from the
 * former time. A disabled schedule has none.
 */
function readNextFire(input: WorkflowScheduleInput): string | undefined {
  if (!input.enabled) return undefined;
  return getNextWorkflowScheduleOccurrence({ ...input, after: new Date() }).toISOString();
}

/**
 * Typed as never, so it can stand behind ?? where a value is expected.
 */
function failToFind(scheduleId: string): never {
  throw new ApiFailure(404, `There is no schedule "${scheduleId}".`);
}
