import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import type { ActiveBuiltinProjectDownload } from "./download/index.ts";
import type { BuiltinProjectDependency, BuiltinProjectId, BuiltinProjectState } from "./types.ts";

export interface PreparedInstall {
  /** To be there first. */
  dependencies: BuiltinProjectDependency[];
  /** Publishes and answers what has come of it. */
  install(): Promise<BuiltinProjectState>;
}

/** Where the built-in projects of this process come from: the feed, or folders of sources. */
export interface BuiltinProjectSource {
  /** Comes before all else. */
  initialize(): Promise<void>;
  /** A state with what is known of each project, and the given fields. */
  createProjectState(
    entry: BuiltinProjectCatalogEntry,
    fields: Pick<BuiltinProjectState, "status"> & Partial<BuiltinProjectState>,
  ): BuiltinProjectState;
  /** Finds the state out, from the disk and from what the feed has said. */
  compute(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState>;
  /** Looks anew at what is offered. */
  refresh(): Promise<void>;
  /** Finds out what would be installed. */
  prepareInstall(entry: BuiltinProjectCatalogEntry): Promise<PreparedInstall>;
  /** Nothing where it can't be used. */
  readUsableVersion(entry: BuiltinProjectCatalogEntry): Promise<string | undefined>;
  findDownload(id: BuiltinProjectId): ActiveBuiltinProjectDownload | undefined;
  /**
   * Fails where something still needs the project. Publishes what has come of it, and answers whether
   * anything was there.
   */
  remove(entry: BuiltinProjectCatalogEntry): Promise<boolean>;
  /** The folder of a project that can be run. */
  findRoot(entry: BuiltinProjectCatalogEntry): Promise<string | undefined>;
}

/** The state of a project of which the given version is known, or none yet. */
export function createSourceState(
  { id, workflowId, name, homeVisible }: BuiltinProjectCatalogEntry,
  source: BuiltinProjectState["source"],
  known: { version: string; dependencies?: BuiltinProjectDependency[] } | undefined,
  fields: Pick<BuiltinProjectState, "status"> & Partial<BuiltinProjectState>,
): BuiltinProjectState {
  const { version = "0.0.0", dependencies = [] } = known ?? {};
  return {
    id,
    workflowId,
    name,
    homeVisible,
    version,
    source,
    dependencies: dependencies.map((dependency) => dependency.id),
    ...fields,
  };
}
