/*
 * Runs a project's code in a child process to fill in a run's parameters: the request goes in as
 * JSON on stdin, and the result comes back as JSON on stdout.
 */
import { text } from "node:stream/consumers";
import { tryParseJson } from "@orvanta/shared/json";
import { WORKFLOW_PARAM_ERROR_MARKER } from "@orvanta/shared/run-process";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import { startReleaseProcess } from "../projects/release-process.ts";
import { resolveTarget } from "../projects/store.ts";

/** Fills the form of a run with the project's own code. */
export const resolveParams: Endpoint = async (context) => {
  const { target, entrypointId, ...request } = (await context.request.json()) as {
    target: string;
    entrypointId?: string;
  };
  const { folder } = resolveTarget(context.state, context.params.workflowId!, target);
  const options = entrypointId ? ["--entrypoint", entrypointId] : [];
  const child = startReleaseProcess(context, folder, ["resolve-params", ...options]);
  child.stdin.end(JSON.stringify(request));
  // Both outputs are read at once, since a child that fills a pipe nobody reads would stop and
  // never finish.
  const [answer, printed] = await Promise.all([text(child.stdout), text(child.stderr)]);
  const result = tryParseJson(answer);
  // Only output that is not JSON counts as a failure; a plain null is a result.
  if (result === undefined) throw new ApiFailure(422, readFailure(printed));
  return result;
};

/** The process tells what is wrong in its last line. */
function readFailure(printed: string): string {
  // What follows the marker is parsed for a message. Without a marker or a message, all that was
  // printed is the failure.
  const [, failure] = printed.split(WORKFLOW_PARAM_ERROR_MARKER);
  const error = tryParseJson(failure ?? "") as { message?: string } | undefined;
  return error?.message ?? printed.trim();
}
