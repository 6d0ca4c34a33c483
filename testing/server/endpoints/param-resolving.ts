import { text } from "node:stream/consumers";
import { tryParseJson } from "@orvanta/shared/json";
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
  const [answer, printed] = await Promise.all([text(child.stdout), text(child.stderr)]);
  const result = tryParseJson(answer);
  if (result === undefined) throw new ApiFailure(422, printed.trim());
  return result;
};
