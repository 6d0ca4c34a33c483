import { OrvantaLocalizedError, readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { HostHandlers } from "../bridge/index.ts";
import {
  completeLocalProjectServerBinding,
  materializeServerProject,
  materializeServerProjectGroup,
  rebindLocalProjectId,
  stageLocalProjectServerBinding,
  updateLocalProjectInfo,
  type MoveStoredProject,
} from "../local-projects/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** How the projects on this machine and those on an Orvanta Server become each other. */
export function createServerProjectHandlers(host: DesktopHost) {
  const moveStored: MoveStoredProject = (...ids) => moveStoredProject(host, ...ids);
  return {
    async bindLocalProjectToServer(projectId, binding) {
      const staged = await stageLocalProjectServerBinding(projectId, binding);
      return completeLocalProjectServerBinding(staged.id, moveStored);
    },
    rebindLocalProjectId: (projectId, nextWorkflowId) =>
      rebindLocalProjectId(projectId, nextWorkflowId, moveStored),
    updateLocalProjectInfo,
    materializeServerProject,
    async materializeServerProjectGroup(group) {
      try {
        return await materializeServerProjectGroup(group);
      } catch (error) {
        if (readOrvantaI18nDescriptor(error)) throw error;
        throw new OrvantaLocalizedError((error as Error).message, {
          namespace: "desktop",
          key: "projectGroupMaterializationFailed",
        });
      }
    },
  } satisfies Partial<HostHandlers>;
}

/** Moves everything that the database keeps for a project to another id. */
export async function moveStoredProject(
  { store, toolRequests }: DesktopHost,
  previousId: string,
  projectId: string,
): Promise<void> {
  // Until its end, a run keeps what it remembers under the id that the project had at its start.
  if (toolRequests.isProjectRunning(previousId)) {
    throw new Error("This local project is running. Wait until its run has ended, then try again.");
  }
  await store.withLocalRunFileReferenceWrite(() =>
    store.getLocalDesktopStore().rebindWorkflowId(previousId, projectId),
  );
}
