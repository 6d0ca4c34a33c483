import { listRegisteredLocalProjects, locateProjectData } from "../local-projects/index.ts";
import type { RunHost } from "./types.ts";

/**
 * Removes what runs have kept for conversations that the user has deleted. A run that still goes on, or
 * waits, needs it until its end. To be called whenever one may have ended; what fails is tried again then.
 */
export async function removeDeletedMemory({
  options: { userDataDirectory },
  store,
  liveRuns,
}: Pick<RunHost, "options" | "store" | "liveRuns">): Promise<void> {
  try {
    const database = store.getLocalDesktopStore();
    const deleted = database.listDeletedConversations();
    if (deleted.length === 0) return;
    const projects = new Map(
      (await listRegisteredLocalProjects()).map((project) => [project.id, project]),
    );
    const { deleteLocalKVConversation } = await import("orvanta/stores");
    for (const conversation of deleted) {
      const { workflowId, conversationId } = conversation;
      // What a project has kept that is off the record waits for its return.
      const project = projects.get(workflowId);
      if (!project || liveRuns.isAnswering(conversationId)) continue;
      const data = locateProjectData(userDataDirectory, project);
      for (const rootDir of [data.kvStoreDir, data.persistentValueStoreDir]) {
        await deleteLocalKVConversation({ rootDir, conversationId });
      }
      database.forgetDeletedConversation(conversation);
    }
  } catch (error) {
    console.warn("[runs] the memory of a deleted conversation can't be removed yet.", error);
  }
}
