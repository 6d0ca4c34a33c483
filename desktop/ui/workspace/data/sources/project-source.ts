import { useState } from "react";
import { normalizeConnectionServerUrl } from "../../../model/connection/index.ts";
import { useDesktopStore } from "../../../store/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";

/** Where the data of the open project lies. */
export interface ProjectDataSource {
  source: "local" | "server";
  projectId: string;
  /** Changes when other data is meant: that of another folder, server or account. */
  identity: string;
  /** Changes when the same data may be seen differently, as after a new sign-in. */
  generation: number;
}

/** Nothing where the project has no such side. The data of this machine never depends on a server. */
export function useProjectDataSource({
  project,
  source,
}: Pick<WorkspaceRoomProps, "project" | "source">): ProjectDataSource | undefined {
  const account = useAccount();
  const generation = useDesktopStore((state) => state.connection.dataCacheGeneration);
  const local = project?.local;
  if (source === "local" && local) {
    const { id, folderPath } = local;
    return { source, projectId: id, identity: `local:${id}:${folderPath}`, generation: 0 };
  }
  if (source === "server" && project?.server) {
    const { id } = project.server;
    return { source, projectId: id, identity: `server:${id}:${account}`, generation };
  }
  return undefined;
}

/** Stays the same while nobody knows better: an expired sign-in is not another user. */
function useAccount(): string {
  const server = useDesktopStore(({ connection }) =>
    normalizeConnectionServerUrl(connection.serverUrl),
  );
  const userId = useDesktopStore((state) => state.connection.user?.userId);
  const [last, setLast] = useState({ server, userId, number: 0 });
  const isOtherUser = userId !== undefined && last.userId !== undefined && userId !== last.userId;
  if (server !== last.server || isOtherUser) {
    setLast({ server, userId, number: last.number + 1 });
  } else if (userId !== undefined && last.userId === undefined) {
    setLast({ ...last, userId });
  }
  return String(last.number);
}
