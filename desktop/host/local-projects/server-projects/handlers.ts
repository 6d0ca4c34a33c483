/*
 * Connects requests about server projects to the functions that carry them out. Most pass straight
 * through; binding joins two steps, and group failures get a localized key if they lack one.
 */
import { explainDiskFailure } from "@orvanta/shared/errors";
import { OrvantaLocalizedError, readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { RoomHandlers } from "../../bridge/room-handlers.ts";
import {
  completeLocalProjectServerBinding,
  rebindLocalProjectId,
  stageLocalProjectServerBinding,
} from "./binding.ts";
import { materializeServerProjectGroup } from "./materialize-group.ts";
import { materializeServerProject } from "./materialize-project.ts";
import type { ServerProjectOperations } from "./operations.ts";

/** How the projects on this machine and those on an Orvanta Server become each other. */
export const SERVER_PROJECT_HANDLERS: RoomHandlers<ServerProjectOperations> = {
  async bindLocalProjectToServer(projectId, binding) {
    const staged = await stageLocalProjectServerBinding(projectId, binding);
    // Completion works with the id that staging returned, not with the one passed in.
    return completeLocalProjectServerBinding(staged.id);
  },
  rebindLocalProjectId,
  materializeServerProject,
  async materializeServerProjectGroup(group) {
    try {
      // Without `await` here, a rejection would bypass the `catch`.
      return await materializeServerProjectGroup(group);
    } catch (cause) {
      const error = explainDiskFailure(cause);
      // A specific key, such as `projectGroupSourceHashMismatch`, is kept. Other errors get the
      // general key but keep their message.
      if (readOrvantaI18nDescriptor(error)) throw error;
      throw new OrvantaLocalizedError((error as Error).message, {
        namespace: "desktop",
        key: "projectGroupMaterializationFailed",
      });
    }
  },
};
