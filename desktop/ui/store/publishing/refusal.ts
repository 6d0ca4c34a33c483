/*
 * Reads the store once and tests the project before the connection; the first condition that fails
 * decides the answer, so a caller gets one reason at a time.
 */
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import type { ApiResponse } from "../../server/index.ts";
import { createRefusal } from "../projects/index.ts";
import { useDesktopStore } from "../record/index.ts";

/** Why the open project can't be published; nothing where it can. 401 asks for a sign-in. */
export function checkPublishable(): ApiResponse | undefined {
  const { selectedWorkflow, localProjects, connection } = useDesktopStore.getState();
  const project = localProjects.find(({ id }) => id === selectedWorkflow);
  if (!project) return createRefusal(404, "localProjectMissingReimport");
  if (!project.capabilities.publish) return createRefusal(403, "builtinProjectCannotPublish");
  if (!project.packageId) return createRefusal(409, "bindCloudAppBeforePublish");
  // Stands last, so a sign-in is asked for only when the project itself is ready: without a
  // `packageId` the answer is 409, signed in or not.
  if (!isAuthenticatedConnection(connection)) return createRefusal(401, "loginRequired");
  return undefined;
}
