import { spawn } from "node:child_process";
import { once } from "node:events";
import path from "node:path";
import { createInterface } from "node:readline";
import type { AsJson } from "@orvanta/shared/json";
import {
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
  ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV,
} from "@orvanta/shared/run-process";
import { ReportFinder } from "@orvanta/shared/run-report";
import type { WorkflowExecutionReport } from "orvanta/runner";
import type { EndpointRequest } from "../endpoint.ts";
import { resolveTarget } from "./store.ts";

const COMMAND = path.resolve(import.meta.dirname, "../../../cli/bin/orvanta.js");

/** What a client asks for. */
export interface RunRequest {
  target?: string;
  args?: string[];
  entrypointId?: string;
  conversationId?: string;
}

export interface RunRecord {
  runId: string;
  workflowName: string;
  status: string;
  exitCode: number;
  createdAt: string;
  durationMs: number;
  args: string[];
  report: AsJson<WorkflowExecutionReport>;
}

/** Runs a release in a process of its own: first what happens, as it happens, and then the record. */
export async function* runRelease(
  { request, params, state }: EndpointRequest,
  run: RunRequest,
): AsyncGenerator<{ event: unknown } | { record: RunRecord }> {
  const { project, folder } = resolveTarget(state, params.workflowId!, run.target ?? "latest");
  const { args = [], entrypointId, conversationId } = run;
  const options = [
    ...(entrypointId ? ["--entrypoint", entrypointId] : []),
    ...(conversationId ? ["--conversation-id", conversationId] : []),
  ];
  const child = spawn(process.execPath, [COMMAND, "json", folder, ...options, "--", ...args], {
    cwd: folder,
    env: {
      PATH: process.env["PATH"],
      HOME: state.dataDir,
      ORVANTA_LOCALE: request.headers.get("x-workflow-locale") ?? "en",
      ORVANTA_SERVER_URL: new URL(request.url).origin,
      ORVANTA_SERVER_ADMIN_KEY: state.apiKey,
      WORKFLOW_KV_STORE_DIR: path.join(state.dataDir, "values"),
      WORKFLOW_PERSISTENT_VALUE_STORE_DIR: path.join(state.dataDir, "values"),
      [ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV]: "1",
    },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = once(child, "close");
  const stop = () => child.kill();
  state.closing.addEventListener("abort", stop);
  try {
    const reports = new ReportFinder();
    for await (const line of createInterface(child.stdout)) {
      if (!line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)) reports.take(`${line}\n`);
      else yield { event: JSON.parse(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length)) };
    }
    const [exitCode] = await ended;
    if (!reports.report) throw new Error(`The run has ended with ${exitCode} and no report.`);
    const report = reports.report as unknown as AsJson<WorkflowExecutionReport>;
    const record = createRecord(report, args, exitCode ?? 1);
    state.runs.set(project.id, [record, ...(state.runs.get(project.id) ?? [])]);
    yield { record };
  } finally {
    child.kill();
    state.closing.removeEventListener("abort", stop);
  }
}

function createRecord(report: RunRecord["report"], args: string[], exitCode: number): RunRecord {
  const { runId, workflowName, status, startedAt, durationMs } = report;
  return {
    runId,
    workflowName,
    status,
    exitCode,
    createdAt: startedAt,
    durationMs,
    args,
    report,
  };
}
