import { useMemo } from "react";
import { useDesktopStore } from "../../../store/index.ts";
import type { WorkspaceRoomProps } from "../../views/index.ts";

/** Where the data of the open project lies. */
export interface ProjectDataSource {
  source: "local" | "server";
  /** A local project gets another one when it is published. */
  projectId: string;
  /** Changes when other data is meant: that of another folder, server or user. */
  identity: string;
  /** Changes when the same data may be seen differently, as after a new sign-in. */
  generation: number;
}

/** The same record until something of it changes. Nothing where the project has no such side. */
export function useProjectDataSource({
  project,
  source,
}: Pick<WorkspaceRoomProps, "project" | "source">): ProjectDataSource | undefined {
  const { dataOwner, dataCacheGeneration } = useDesktopStore((state) => state.connection);
  const projectId = project?.[source]?.id;
  const isLocal = source === "local";
  // The data of this machine never depends on a server.
  const place = isLocal ? [project?.local?.folderPath] : [dataOwner, projectId];
  const identity = [source, ...place].join(" ");
  const generation = isLocal ? 0 : dataCacheGeneration;
  return useMemo(
    () => (projectId === undefined ? undefined : { source, projectId, identity, generation }),
    [source, projectId, identity, generation],
  );
}
