import {
  ApiFailure,
  createStreamResponse,
  type Endpoint,
  type EndpointRequest,
} from "../endpoint.ts";
import { runRelease, type RunRecord, type RunRequest } from "../projects/remote-run.ts";

/** Answers when the run has ended. A run that failed is a failure of the request, too. */
export const runWorkflow: Endpoint = async (endpointRequest) =>
  createAnswer(await finishRun(endpointRequest));

/** A node's input comes from those before it, so the whole workflow runs. Only the node is told of. */
export const debugNode: Endpoint = async (endpointRequest) => {
  const { nodeName } = endpointRequest.params;
  const record = await finishRun(endpointRequest);
  const nodes = record.report.nodes.filter(({ metadata }) => metadata?.["title"] === nodeName);
  if (record.exitCode === 0 && nodes.length === 0) {
    throw new ApiFailure(404, `The run came to no node "${nodeName}".`);
  }
  return createAnswer({ ...record, report: { ...record.report, nodes } });
};

async function finishRun(endpointRequest: EndpointRequest): Promise<RunRecord> {
  const run = (await endpointRequest.request.json()) as RunRequest;
  for await (const progress of runRelease(endpointRequest, run)) {
    if ("record" in progress) return progress.record;
  }
  throw new Error("The run ended without a report.");
}

function createAnswer(record: RunRecord): Response {
  const { errCode, errMessage } = record.report.result.data;
  return Response.json({ errCode, errMessage, data: record });
}

/** One JSON object to a line: the runtime events as they happen, and at last the run's record. */
export const streamWorkflowRun: Endpoint = async (endpointRequest) => {
  const run = (await endpointRequest.request.json()) as RunRequest;
  return createStreamResponse(writeLines(endpointRequest, run), "application/x-ndjson");
};

async function* writeLines(endpointRequest: EndpointRequest, run: RunRequest) {
  try {
    for await (const progress of runRelease(endpointRequest, run)) {
      yield createLine(
        "event" in progress ? progress.event : { type: "run_result", data: progress.record },
      );
    }
  } catch (failure) {
    const errMessage = failure instanceof Error ? failure.message : String(failure);
    yield createLine({ type: "error", errCode: 500, errMessage });
  }
}

function createLine(value: unknown): Uint8Array {
  return Buffer.from(`${JSON.stringify(value)}\n`);
}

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

export const readRun: Endpoint = ({ params, state }) => {
  const run = state.runs.get(params.workflowId!)?.find(({ runId }) => runId === params.runId);
  if (!run) throw new ApiFailure(404, `There is no run "${params.runId}".`);
  return run;
};
