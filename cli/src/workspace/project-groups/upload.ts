/*
 * Takes a project group from its folders to a deployment on the server. It makes sure that the
 * board and its dependencies exist there, packs them, plans a deployment with the manifest, sends
 * the archive, grants the requested data access and publishes if asked to. The id in the answer to
 * the plan addresses the later upload and release. The grants are worked out from the locks in the
 * packed manifest, so they match what was sent.
 */
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import { createCliError } from "../../cli-error.ts";
import type { ParsedWorkspaceArgs } from "../arguments.ts";
import { resolveRequestedExecutionTargets } from "../execution-targets.ts";
import { readWorkflowPackageContext } from "../package-context.ts";
import { removeAfterSending } from "../packing/pack.ts";
import { assertIsNoCopy, ensureWorkflowProjectCreated } from "../server-projects.ts";
import { publishDeployment } from "../server/releases.ts";
import { fetchApi, sendArchive } from "../server/requests.ts";
import { isSuccess, printApiResponse, reportFailure, reportResult } from "../server/response.ts";
import { readProjectGroupContexts } from "./contexts.ts";
import { packProjectGroup } from "./pack.ts";

/**
 * Sends a board and the projects that were named with it as one deployment. The first step that
 * fails ends the command, and the deployment stays on the server as far as it came.
 */
export async function commandProjectGroupUpload(
  { options }: ParsedWorkspaceArgs,
  workflowArg: string,
  forcePublish = false,
): Promise<void> {
  // The manifest must match the sources, so the archive is always made here.
  if (options.file !== undefined) throw createCliError("projectGroupUploadFileUnsupported");
  // The board is read on its own first, because reading the whole group refuses a board without an
  // id, which --create still has to allow.
  const root = await readWorkflowPackageContext(workflowArg, options.path);
  if (options.create) await assertIsNoCopy(options, root);
  // A board that has an id passes without --create; one that has neither is refused.
  if (options.create || root.workflowId) await ensureWorkflowProjectCreated(options, root);
  else throw createCliError("projectGroupUploadRootIdRequired");

  const group = {
    workflowArg,
    sourcePath: options.path,
    dependencyOptions: options.dependencies,
  };
  // This reads the board's package.json again, since the step before may have given it the id that
  // is required here.
  const contexts = await readProjectGroupContexts(group);
  for (const dependency of contexts.dependencies) {
    await ensureWorkflowProjectCreated(options, dependency);
  }
  const { archivePath, manifest } = await packProjectGroup({
    ...group,
    contexts,
    outputPath: options.output,
  });
  // Without --output the archive only serves the sending and is removed when the function ends, by
  // any of the returns below or by an error. A path that the user chose is kept.
  await using _ = options.output ? undefined : removeAfterSending(archivePath);

  const planned = await fetchApi<{ id: string }>(options, "/api/deployments", {
    method: "POST",
    body: { manifest, releaseLog: options.releaseLog },
  });
  if (!isSuccess(planned)) return reportFailure(planned);
  const deploymentId = planned.data.id;
  // The execution targets are resolved once, from the board's project type, and hold for the whole
  // deployment.
  const uploaded = await sendArchive(
    options,
    `/api/deployments/${encodeURIComponent(deploymentId)}/package`,
    archivePath,
    resolveRequestedExecutionTargets(options, contexts.root.projectType),
  );
  if (uploaded.errCode !== 0) return reportResult(uploaded);

  const grants = resolveExplicitDataGrants(manifest.dependencies, options.dataGrants);
  // There is one request for each providing project, with the prefixes of all its requested
  // sources together. The first refusal stops the loop, and grants made before it stay.
  for (const [projectId, keyPrefixes] of grants) {
    const [provider, reader] = [projectId, manifest.rootProjectId].map(encodeURIComponent);
    const address = `/api/workflows/${provider}/data-source-grants/${reader}`;
    const granted = await fetchApi(options, address, { method: "PUT", body: { keyPrefixes } });
    if (granted.errCode !== 0) return reportResult(granted);
  }

  // A release log alone is enough to publish, even an empty one, because only undefined counts as
  // not given.
  const publishes = forcePublish || options.publishGroup || options.releaseLog !== undefined;
  if (!publishes) return printApiResponse(uploaded);
  await publishDeployment(options, deploymentId);
}

/** The key prefixes that the board may read, by the project that provides them. */
export function resolveExplicitDataGrants(
  dependencies: readonly WorkflowProjectDependencyLock[],
  sourceIds: readonly string[],
): Map<string, string[]> {
  // An id is repeated if its first position lies before the current one: in x, tea, tea the last
  // has index 2 but is first found at 1.
  const repeated = sourceIds.find((sourceId, index) => sourceIds.indexOf(sourceId) < index);
  if (repeated !== undefined) {
    const sourceId = JSON.stringify(repeated);
    throw createCliError("duplicateGrantDataAccessSource", { sourceId });
  }
  const grants = new Map<string, Set<string>>();
  for (const id of sourceIds) {
    const lock = dependencies.find(({ sourceId }) => sourceId === id);
    if (!lock)
      throw createCliError("unknownGrantDataAccessSource", { sourceId: JSON.stringify(id) });
    const prefixes = grants.get(lock.projectId) ?? new Set();
    // The union is a new set, so it has to be stored again. Prefixes "a:" and then "a:", "b:"
    // become "a:", "b:" without a duplicate.
    grants.set(lock.projectId, prefixes.union(new Set(lock.keyPrefixes)));
  }
  // The sets become arrays because the prefixes are sent as JSON, which would write a set as an
  // empty object.
  return new Map([...grants].map(([projectId, prefixes]) => [projectId, [...prefixes]]));
}
