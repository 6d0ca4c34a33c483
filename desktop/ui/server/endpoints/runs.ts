import { path, withJson, withQuery, type Cancellable, type Exchange } from "../exchange.ts";

/** Of a run that has ended, without its report. Older servers leave fields out: it is read as outside data. */
export type ServerRunSummary = Record<string, unknown>;

/** Runs of server projects. Those that the page starts come as a stream. */
export const runEndpoints = {
  run: (
    workflow: string,
    target: string,
    args: string[],
    entrypointId?: string,
  ): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/run`,
    ...withJson("POST", { target, args, entrypointId }),
  }),
  debugNode: (
    workflow: string,
    nodeName: string,
    target: string,
    args: string[],
    entrypointId?: string,
  ): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/debug/nodes/${nodeName}`,
    ...withJson("POST", { target, args, entrypointId }),
  }),
  cancelRun: (
    workflow: string,
    runId: string,
  ): Exchange<{ cancelled: boolean; message?: string }> => ({
    path: path`/api/workflows/${workflow}/runs/${runId}/cancel`,
    method: "POST",
  }),
  listRuns: (
    workflow: string,
    limit = 20,
    { signal }: Cancellable = {},
  ): Exchange<ServerRunSummary[]> => ({
    path: withQuery(path`/api/workflows/${workflow}/runs`, { limit }),
    signal,
  }),
  listRunsPage: (
    workflow: string,
    { pageSize, cursor, source }: { pageSize?: number; cursor?: string; source?: string } = {},
  ): Exchange<{ items: ServerRunSummary[]; nextCursor?: string }> => ({
    path: withQuery(path`/api/workflows/${workflow}/runs`, { pageSize, cursor, source }),
  }),
  /** With its report. */
  getRun: (workflow: string, runId: string): Exchange<Record<string, unknown>> => ({
    path: path`/api/workflows/${workflow}/runs/${runId}`,
  }),
};
