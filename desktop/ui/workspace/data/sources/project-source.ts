import { useDesktopStore } from "../../../store/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";

/** Where the data of the open project lies. */
export type ProjectDataSource =
  | { source: "local"; projectId: string; identity: string }
  | { source: "server"; projectId: string; identity: string };

/**
 * Nothing where the project has no such side. The identity changes when other data is meant: that of another
 * folder, or of another account of the server.
 */
export function useProjectDataSource({
  project,
  source,
}: Pick<WorkspaceRoomProps, "project" | "source">): ProjectDataSource | undefined {
  const generation = useDesktopStore((state) => state.connection.dataCacheGeneration);
  const local = project?.local;
  if (source === "local" && local) {
    return { source, projectId: local.id, identity: `local:${local.id}:${local.folderPath}` };
  }
  if (source === "server" && project?.server) {
    const { id } = project.server;
    return { source, projectId: id, identity: `server:${id}:${generation}` };
  }
  return undefined;
}
