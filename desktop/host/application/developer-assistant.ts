/*
 * Answers the page's requests about developer assistant links. After a change they are read anew,
 * under the id that the update returned.
 */
import type { HostHandlers } from "../bridge/index.ts";
import { getDeveloperAssistantLinks } from "../developer-assistant/index.ts";
import { updateDeveloperAssistantLinks } from "../local-projects/index.ts";

export const DEVELOPER_ASSISTANT_HANDLERS = {
  getDeveloperAssistantLinks,
  async updateDeveloperAssistantLinks(...links) {
    const { id } = await updateDeveloperAssistantLinks(...links);
    return getDeveloperAssistantLinks(id);
  },
} satisfies Partial<HostHandlers>;
