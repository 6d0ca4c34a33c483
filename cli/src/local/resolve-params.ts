/*
 * Reads one JSON request from standard input, has the project's resolver answer it, and writes
 * that answer as the single line on standard output. Both output streams are rearranged before
 * anything of the project is loaded, so its prints can't mix with the answer. Any failure on the
 * way, from bad arguments to an abort, ends in one marked line on standard error and exit code 1.
 */
import { once } from "node:events";
import { text } from "node:stream/consumers";
import { isRecord } from "@orvanta/shared/json";
import { WORKFLOW_PARAM_ERROR_MARKER } from "@orvanta/shared/run-process";
import { superviseProcess } from "orvanta/process";
import {
  createWorkflowFailure,
  resolveLocalWorkflowParams,
  type WorkflowParamResolveRequest,
} from "orvanta/runner";
import { createCliError } from "../cli-error.ts";
import { parseWorkflowArgs } from "./arguments.ts";
import { createLineWriter, divertStandardOutput } from "./line-writer.ts";

/** Answers a form's request, read from standard input, with the project's own resolver. */
export async function resolveParams(args: string[], signal: AbortSignal): Promise<number> {
  // This has to come before the diversion below, which binds the `write` that standard error has
  // at that moment. In this order the project's diverted prints pass the line writer too, and a
  // failure begins on a fresh line even after an unfinished text.
  const writeErrorLine = createLineWriter(process.stderr);
  const writeAnswer = reserveStandardOutput();
  try {
    const { workflowDir, entrypointId } = parseWorkflowArgs(args, { json: true });
    const request = readParamResolveRequest(JSON.parse(await readStandardInput(signal)));
    // The first to settle decides. A resolver that never answers therefore can't hold back an
    // abort, whose reason goes to the catch below like any other failure.
    const answer = await Promise.race([
      resolveLocalWorkflowParams({ workflowDir, entrypointId, request, abortSignal: signal }),
      superviseProcess({ owesAnswer: true }),
      failWhenAborted(signal),
    ]);
    writeAnswer(`${JSON.stringify(answer)}\n`);
    return 0;
  } catch (error) {
    writeErrorLine(formatParamResolverFailure(error));
    return 1;
  }
}

/** The caller parses the whole of standard output as the answer. */
function reserveStandardOutput(): (text: string) => void {
  // Taken before the diversion, or the answer would go to standard error as well.
  const write = process.stdout.write.bind(process.stdout);
  divertStandardOutput();
  return (answer) => void write(answer);
}

async function readStandardInput(signal: AbortSignal): Promise<string> {
  // Destroying the input with the reason makes the pending read fail with it. Otherwise the
  // command would wait on for a caller that never closes the input.
  signal.addEventListener("abort", () => process.stdin.destroy(signal.reason), { once: true });
  return text(process.stdin);
}

/** Nobody wants the answer any more. Each change of a form asks anew, and a resolver may be slow. */
async function failWhenAborted(signal: AbortSignal): Promise<never> {
  await once(signal, "abort");
  throw signal.reason;
}

function readParamResolveRequest(value: unknown): WorkflowParamResolveRequest {
  if (!isParamResolveRequest(value)) throw createCliError("invalidParamResolveRequest");
  return value;
}

function isParamResolveRequest(value: unknown): value is WorkflowParamResolveRequest {
  if (!isRecord(value)) return false;
  const { draftText, args, inputMode, trigger } = value;
  // An empty `args` passes. Only a "param" trigger needs a name: `{ kind: "init" }` is complete,
  // `{ kind: "param" }` is refused.
  return (
    typeof draftText === "string" &&
    Array.isArray(args) &&
    args.every((argument) => typeof argument === "string") &&
    (inputMode === "form" || inputMode === "raw") &&
    isRecord(trigger) &&
    (trigger["kind"] === "init" ||
      trigger["kind"] === "input" ||
      (trigger["kind"] === "param" && typeof trigger["paramName"] === "string"))
  );
}

export function formatParamResolverFailure(failure: unknown): string {
  // JSON escapes line breaks, so even a message of several lines stays on the one line that the
  // marker opens.
  return WORKFLOW_PARAM_ERROR_MARKER + JSON.stringify(createWorkflowFailure(failure).error);
}
