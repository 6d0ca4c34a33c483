/*
 * Joins projects on this machine with those on an Orvanta Server, and keeps what the database
 * holds for a project in step when its id changes. The first factory answers the page; the second
 * gives the local-projects code its way to the database, with a check that refuses projects that
 * are running.
 */
import { OrvantaLocalizedError, readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { HostHandlers } from "../bridge/index.ts";
import {
  completeLocalProjectServerBinding,
  materializeServerProject,
  materializeServerProjectGroup,
  rebindLocalProjectId,
  stageLocalProjectServerBinding,
  updateLocalProjectInfo,
  type StoredProjects,
} from "../local-projects/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** How the projects on this machine and those on an Orvanta Server become each other. */
export function createServerProjectHandlers() {
  return {
    async bindLocalProjectToServer(projectId, binding) {
      // Binding takes two steps, and the second goes by the id of the staged binding, not by the
      // project's.
      const staged = await stageLocalProjectServerBinding(projectId, binding);
      return completeLocalProjectServerBinding(staged.id);
    },
    rebindLocalProjectId,
    updateLocalProjectInfo,
    materializeServerProject,
    async materializeServerProjectGroup(group) {
      try {
        return await materializeServerProjectGroup(group);
      } catch (error) {
        // An error that already has a translatable text passes unchanged, since wrapping it would
        // hide its own reason behind the general one.
        if (readOrvantaI18nDescriptor(error)) throw error;
        throw new OrvantaLocalizedError((error as Error).message, {
          namespace: "desktop",
          key: "projectGroupMaterializationFailed",
        });
      }
    },
  } satisfies Partial<HostHandlers>;
}

/** What the database keeps for projects. */
export function createStoredProjects({ store, toolRequests }: DesktopHost): StoredProjects {
  const assertIdle = (projectId: string) => {
    if (toolRequests.isProjectRunning(projectId)) {
      throw new Error(
        "This local project is running. Wait until its run has ended, then try again.",
      );
    }
  };
  return {
    assertIdle,
    holdWrites: (change) => store.withLocalRunFileReferenceWrite(change),
    async move(previousId, projectId) {
      // A run may have started since.
      assertIdle(previousId);
      // Nothing is awaited between the check and this call, so no run can start in between.
      store.getLocalDesktopStore().rebindWorkflowId(previousId, projectId);
    },
  };
}
