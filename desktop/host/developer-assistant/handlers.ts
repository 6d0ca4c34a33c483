/*
 * Answers the room's calls for the assistant's links: a read passes straight through, while an
 * update is followed by a fresh read of the id it returned.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import { updateDeveloperAssistantLinks } from "../local-projects/index.ts";
import { getDeveloperAssistantLinks } from "./links.ts";
import type { DeveloperAssistantOperations } from "./operations.ts";

export const DEVELOPER_ASSISTANT_HANDLERS: RoomHandlers<DeveloperAssistantOperations> = {
  getDeveloperAssistantLinks,
  async updateDeveloperAssistantLinks(...links) {
    const { id } = await updateDeveloperAssistantLinks(...links);
    return getDeveloperAssistantLinks(id);
  },
};
