import { translateDesktop } from "@orvanta/shared/i18n";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import type { ApiResponse } from "../../server/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { findPackageFile, readCurrentKanbanDataSources } from "./data-sources.ts";

/** Why the open project can't be published yet; 401 asks for a sign-in. */
export function findPublishRefusal(): ApiResponse | undefined {
  const state = useDesktopStore.getState();
  const { selectedWorkflow, localProjects, connection } = state;
  const project = localProjects.find(({ id }) => id === selectedWorkflow);
  if (!project?.packageId) {
    return { errCode: 409, errMessage: translateDesktop("createCloudAppBeforePublish") };
  }
  if (!isAuthenticatedConnection(connection)) {
    return { errCode: 401, errMessage: translateDesktop("loginRequired") };
  }
  const { error } = readCurrentKanbanDataSources(
    project.projectType,
    findPackageFile(state),
    selectedWorkflow,
  );
  return error === undefined ? undefined : { errCode: 400, errMessage: error };
}
