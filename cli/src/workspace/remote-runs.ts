/** What the server does with a project that it has. Its answers are printed as they come. */
import { requireLogin, requirePositional, type ParsedWorkspaceArgs } from "./arguments.ts";
import { resolveRemoteWorkflowId } from "./server-projects.ts";
import { fetchApi } from "./server/requests.ts";
import { reportResult } from "./server/response.ts";

export async function commandRun(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const workflowId = await resolveRemoteWorkflowId(parsed);
  await run(parsed, `/api/workflows/${encodeURIComponent(workflowId)}/run`, 1);
}

/** Runs a single node. */
export async function commandDebugNode(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const workflowId = encodeURIComponent(await resolveRemoteWorkflowId(parsed));
  const node = encodeURIComponent(requirePositional(parsed, 1, "node"));
  await run(parsed, `/api/workflows/${workflowId}/debug/nodes/${node}`, 2);
}

/** The words behind those that the command itself takes belong to the workflow. */
async function run(
  { options, positional }: ParsedWorkspaceArgs,
  address: string,
  ownWords: number,
): Promise<void> {
  const body = {
    target: options.target ?? "latest",
    entrypointId: options.entrypoint,
    args: positional.slice(ownWords),
  };
  reportResult(await fetchApi(options, address, { method: "POST", body }));
}

export async function commandVersions(parsed: ParsedWorkspaceArgs): Promise<void> {
  requireLogin(parsed);
  const workflowId = await resolveRemoteWorkflowId(parsed);
  const address = `/api/workflows/${encodeURIComponent(workflowId)}/versions`;
  reportResult(await fetchApi(parsed.options, address));
}
