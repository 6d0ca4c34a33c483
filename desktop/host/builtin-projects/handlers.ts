/*
 * Gives each operation on built-in projects a handler that passes its id, if it has one, to the
 * method of the same name. The projects are asked for inside each call, so making the handlers
 * loads nothing.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { HostBuiltinProjects } from "./host-builtin-projects.ts";
import type { BuiltinProjectOperations } from "./operations.ts";

export function createBuiltinProjectHandlers({
  builtinProjects,
}: {
  builtinProjects: HostBuiltinProjects;
}): RoomHandlers<BuiltinProjectOperations> {
  return {
    // Later calls share the promise that the first one has stored, so the projects are opened
    // once.
    listBuiltinProjects: async () => (await builtinProjects.get()).listBuiltinProjects(),
    refreshBuiltinProjects: async () => (await builtinProjects.get()).refreshBuiltinProjects(),
    installBuiltinProject: async (id) => (await builtinProjects.get()).installBuiltinProject(id),
    pauseBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).pauseBuiltinProjectDownload(id),
    resumeBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).resumeBuiltinProjectDownload(id),
    cancelBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).cancelBuiltinProjectDownload(id),
    removeBuiltinProject: async (id) => (await builtinProjects.get()).removeBuiltinProject(id),
  };
}
