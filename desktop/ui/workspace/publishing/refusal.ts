import { translateDesktop } from "@orvanta/shared/i18n";
import type { ApiResponse } from "../../server/index.ts";
import { checkPublishable, useDesktopStore } from "../../store/index.ts";
import { findPackageFile, readCurrentKanbanDataSources } from "./data-sources.ts";

/** Why the open project can't be published yet; 401 asks for a sign-in. */
export function findPublishRefusal(): ApiResponse | undefined {
  const refusal = checkPublishable();
  if (refusal?.errCode === 409) {
    // The window has a page where that can be done.
    return { ...refusal, errMessage: translateDesktop("createCloudAppBeforePublish") };
  }
  if (refusal) return refusal;
  const state = useDesktopStore.getState();
  const { selectedWorkflow, localProjects } = state;
  const { error } = readCurrentKanbanDataSources(
    localProjects.find(({ id }) => id === selectedWorkflow)?.projectType,
    findPackageFile(state),
    selectedWorkflow,
  );
  return error === undefined ? undefined : { errCode: 400, errMessage: error };
}
