import { spawn } from "node:child_process";
import { once } from "node:events";
import path from "node:path";
import { createInterface } from "node:readline";
import {
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX,
  ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV,
} from "@orvanta/shared/run-process";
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
  report: WorkflowExecutionReport;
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
    const printed: string[] = [];
    for await (const line of createInterface(child.stdout)) {
      if (!line.startsWith(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX)) printed.push(line);
      else yield { event: JSON.parse(line.slice(ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX.length)) };
    }
    const [exitCode] = await ended;
    const record = createRecord(printed, args, exitCode ?? 1);
    state.runs.set(project.id, [record, ...(state.runs.get(project.id) ?? [])]);
    yield { record };
  } finally {
    child.kill();
    state.closing.removeEventListener("abort", stop);
  }
}

/** The report is the last that is printed; its outer braces stand alone. */
function createRecord(printed: string[], args: string[], exitCode: number): RunRecord {
  const text = printed.slice(printed.lastIndexOf("{")).join("\n");
  const report = JSON.parse(text) as WorkflowExecutionReport & { startedAt: string };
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
