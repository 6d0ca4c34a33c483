import { apiClient, type ApiResponse } from "../../server/index.ts";

type NewProject = Parameters<typeof apiClient.createWorkflowProject>[0];
type RequestOptions = Parameters<typeof apiClient.createWorkflowProject>[1];

/** What a server answers for an id that it doesn't give to this account. */
const REFUSALS = [403, 404, 409];

/**
 * Asks the server for the project with the id that it has here: from every computer, a project finds the same one,
 * whoever has made it there. A stranger's is refused; then the server chooses another id.
 */
export async function requestServerProject(
  project: NewProject,
  options?: RequestOptions,
): ReturnType<typeof apiClient.createWorkflowProject> {
  const answer = await apiClient.createWorkflowProject(project, options);
  return project.workflowId && isRefused(answer)
    ? apiClient.createWorkflowProject({ ...project, workflowId: undefined }, options)
    : answer;
}

/** Not by a gateway, which says nothing of the project. */
function isRefused({ errCode, isUnanswered }: ApiResponse): boolean {
  return REFUSALS.includes(errCode) && !isUnanswered;
}
