import type {
  DataSourceRevision,
  KanbanBridgeCall,
  KanbanManifest,
} from "@orvanta/shared/kanban-project";
import type { LocalProjectSummary } from "../local-projects/types.ts";
import type { KanbanConfigurationState } from "../store/types.ts";

/** The page of a board while it is open. The nonce tells its messages from those of any other. */
export interface KanbanPreview {
  sessionId: string;
  nonce: string;
  url: string;
}

export interface KanbanOpenResult extends KanbanConfigurationState {
  project: LocalProjectSummary;
  /** Absent where the board has no `kanban.json`. */
  manifest?: KanbanManifest;
  preview: KanbanPreview;
  dataSourceRevisions: DataSourceRevision[];
  /** Workflows whose data the board reads, and which are not on this machine. */
  missingDataSourceIds: string[];
}

/** Local boards: their pages, what those ask for, and their named parameter values. */
export interface BoardOperations {
  /** Every open board is to be given back with `releaseKanbanPreview`. */
  openKanban(projectId: string): Promise<KanbanOpenResult>;
  releaseKanbanPreview(sessionId: string): Promise<{ released: true }>;
  /** Carries out what the board's page asks for. A failure has a code that the page may know. */
  invokeKanbanBridge(sessionId: string, nonce: string, call: KanbanBridgeCall): Promise<unknown>;

  createKanbanConfiguration(projectId: string): Promise<KanbanConfigurationState>;
  duplicateKanbanConfiguration(
    projectId: string,
    configurationId: string,
  ): Promise<KanbanConfigurationState>;
  renameKanbanConfiguration(
    projectId: string,
    configurationId: string,
    name: string,
  ): Promise<KanbanConfigurationState>;
  saveKanbanConfiguration(
    projectId: string,
    configurationId: string,
    values: Record<string, string>,
  ): Promise<KanbanConfigurationState>;
  selectKanbanConfiguration(
    projectId: string,
    configurationId: string,
  ): Promise<KanbanConfigurationState>;
  deleteKanbanConfiguration(
    projectId: string,
    configurationId: string,
  ): Promise<KanbanConfigurationState>;
}

/** One of the workflows whose data an open board reads has changed it. */
export interface KanbanDataSourceRevision extends DataSourceRevision {
  sessionId: string;
}

export interface BoardEvents {
  onKanbanConfigurationStateChanged: { projectId: string } & KanbanConfigurationState;
  onKanbanDataSourceRevisionChanged: KanbanDataSourceRevision;
}
