import type { DeveloperAssistantLinks } from "@orvanta/shared/developer-assistant";

export interface DeveloperAssistantOperations {
  getDeveloperAssistantLinks(projectId: string): Promise<DeveloperAssistantLinks>;
  /** Replaces the links that the user has chosen. */
  updateDeveloperAssistantLinks(
    projectId: string,
    linkedProjectIds: string[],
    linkedFolderIds?: string[],
  ): Promise<DeveloperAssistantLinks>;
}
