/*
 * Takes a project's package in, reports on its preparation and publishes the draft. An upload
 * starts a job, which readPreparation then looks up by its id or as "latest". Publishing is a
 * request of its own.
 */
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import { receiveArchive, startPreparation, type PreparationJob } from "../projects/preparation.ts";
import {
  createNextVersion,
  publishDraft,
  readProject,
  type ExecutionTargets,
  type ReleaseSettings,
} from "../projects/store.ts";

export const uploadPackage: Endpoint<PreparationJob> = async ({
  request,
  params,
  query,
  state,
}) => {
  const { id } = readProject(state, params.workflowId!);
  const archive = await receiveArchive(state, request);
  return startPreparation(state, id, archive, readExecutionTargets(query));
};

function readExecutionTargets(query: URLSearchParams): ExecutionTargets | undefined {
  const serverRuntime = query.get("serverRuntime");
  // Without `serverRuntime` there are no targets at all, even if platforms are named.
  // "serverRuntime=true&desktopPlatform=a&desktopPlatform=b" gives server true and desktop ["a",
  // "b"].
  return serverRuntime === null
    ? undefined
    : { server: serverRuntime === "true", desktop: query.getAll("desktopPlatform") };
}

/** One job, or the newest of the project by the name "latest". */
export const readPreparation: Endpoint<PreparationJob> = ({ params, state }) => {
  const jobs = [...state.preparations.values()]
    .map(({ job }) => job)
    .filter(({ workflowId }) => workflowId === params.workflowId);
  // Jobs come in the order in which they were added, so the last is the newest.
  const job =
    params.jobId === "latest" ? jobs.at(-1) : jobs.find(({ jobId }) => jobId === params.jobId);
  if (!job) throw new ApiFailure(404, `There is no preparation "${params.jobId}".`);
  return job;
};

export const publishWorkflow: Endpoint = async ({ request, params, state }) => {
  const settings = (await request.json()) as ReleaseSettings;
  await state.beforeStep("publishing");
  const { version } = publishDraft(state, params.workflowId!, settings);
  // The project is read again after publishing, so that the next version follows the release just
  // made.
  return { version, nextVersion: createNextVersion(readProject(state, params.workflowId!)) };
};
