/*
 * Ties changes of a project's id to the store: a change runs inside the store's file reference
 * write, and running projects are refused.
 */
import type { StoredProjects } from "../local-projects/index.ts";
import type { ToolRequests } from "../tool/index.ts";
import type { HostStore } from "./host-store.ts";

/** What the database keeps for projects. */
export function createStoredProjects({
  store,
  toolRequests,
}: {
  store: HostStore;
  toolRequests: Pick<ToolRequests, "isProjectRunning">;
}): StoredProjects {
  const assertIdle = (projectId: string) => {
    if (toolRequests.isProjectRunning(projectId)) {
      throw new Error(
        "This local project is running. Wait until its run has ended, then try again.",
      );
    }
  };
  return {
    assertIdle,
    holdWrites: (change) =>
      store.withLocalRunFileReferenceWrite((database) =>
        change(async (previousId, projectId) => {
          // A run may have started since.
          assertIdle(previousId);
          // Nothing is awaited between the check and this call, so no run can start in between and
          // keep the previous id.
          database.rebindWorkflowId(previousId, projectId);
        }),
      ),
  };
}
