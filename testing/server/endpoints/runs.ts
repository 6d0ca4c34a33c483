import { PassThrough, type Writable } from "node:stream";
import { describeError } from "@orvanta/shared/errors";
import { isRecord } from "@orvanta/shared/json";
import { ApiFailure, createStreamResponse, type Endpoint } from "../endpoint.ts";
import {
  findRun,
  resumeRun,
  runRelease,
  stopRun,
  type AnswerRequest,
  type RunProgress,
  type RunRecord,
  type RunRequest,
} from "../projects/remote-run.ts";

/** Answers when the run has ended. A run that failed is a failure of the request, too. */
export const runWorkflow: Endpoint = async (context) =>
  createAnswer(await finishRun(runRelease(context, await readBody<RunRequest>(context))));

/** A node's input comes from those before it, so the whole workflow runs. Only the node is told of. */
export const debugNode: Endpoint = async (context) => {
  const { nodeName } = context.params;
  const record = await finishRun(runRelease(context, await readBody<RunRequest>(context)));
  const nodes = record.report.nodes.filter(({ metadata }) => metadata?.["title"] === nodeName);
  if (record.exitCode === 0 && nodes.length === 0) {
    throw new ApiFailure(404, `The run came to no node "${nodeName}".`);
  }
  return createAnswer({ ...record, report: { ...record.report, nodes } });
};

async function finishRun(run: AsyncIterable<RunProgress>): Promise<RunRecord> {
  for await (const progress of run) {
    if ("record" in progress) return progress.record;
  }
  throw new Error("The run ended without a report.");
}

function createAnswer(record: RunRecord): Response {
  const { result } = record.report;
  const { errCode = 1, errMessage = "" } =
    "data" in result && isRecord(result.data) ? result.data : {};
  return Response.json({ errCode, errMessage, data: record });
}

export const streamWorkflowRun: Endpoint = async (context) =>
  createRunStream(runRelease(context, await readBody<RunRequest>(context)));

export const streamUserInput: Endpoint = async (context) =>
  createRunStream(resumeRun(context, await readBody<AnswerRequest>(context)));

async function readBody<Body>({ request }: { request: Request }): Promise<Body> {
  return (await request.json()) as Body;
}

/**
 * One JSON object to a line: the runtime events as they happen, and at last the run's record. Without its client, the
 * run goes on to its end.
 */
function createRunStream(run: AsyncIterable<RunProgress>): Response {
  const lines = new PassThrough();
  void writeLines(run, lines);
  return createStreamResponse(lines, "application/x-ndjson");
}

async function writeLines(run: AsyncIterable<RunProgress>, lines: Writable): Promise<void> {
  const write = (value: unknown) => lines.write(`${JSON.stringify(value)}\n`);
  try {
    for await (const progress of run) {
      write("event" in progress ? progress.event : { type: "run_result", data: progress.record });
    }
  } catch (failure) {
    write({ type: "error", errCode: 500, errMessage: describeError(failure) });
  }
  lines.end();
}

export const cancelRun: Endpoint = (context) =>
  stopRun(context) ? { cancelled: true } : { cancelled: false, message: "The run has ended." };

/** With a `limit` a plain list, else one page with the key of the next. None holds a report. */
export const listRuns: Endpoint = ({ params, query, state }) => {
  const runs = (state.runs.get(params.workflowId!) ?? []).map((run) => ({
    ...run,
    report: undefined,
  }));
  const limit = query.get("limit");
  if (limit) return runs.slice(0, Number(limit));
  const start = Number(query.get("cursor") ?? 0);
  const end = start + Number(query.get("pageSize") ?? 20);
  return { items: runs.slice(start, end), nextCursor: end < runs.length ? String(end) : undefined };
};

export const readRun: Endpoint = findRun;
