import path from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import {
  createInjectedKanbanParams,
  KanbanCallsInOrder,
  kanbanBridgeFailure,
  parseKanbanBridgeCall,
  type KanbanBridgeCall,
} from "@orvanta/shared/kanban-project";
import type { DesktopShell } from "../../shell/index.ts";
import {
  classifyLocalKanbanDataSources,
  findCurrentProject,
  findCurrentProjectId,
  listRegisteredLocalProjects,
  readKanbanBoard,
  readLocalProjectSummary,
  type LocalProjectSummary,
} from "../local-projects/index.ts";
import { openLocalProjectData } from "../project-data/index.ts";
import type { HostStore } from "../store/index.ts";
import { carryOutKanbanCall } from "./board-calls.ts";
import {
  ensureLocalKanbanConfigurationState,
  leaveOutUndeclaredValues,
  readKanbanManifest,
  readLocalKanbanManifest,
  type KanbanConfigurationChange,
  type KanbanConfigurationSnapshot,
} from "./configurations.ts";
import type { BoardEvents, KanbanOpenResult } from "./operations.ts";
import { KANBAN_PREVIEW_PROTOCOL, KanbanPreviewManager } from "./previews.ts";
import { KanbanKvRevisionWatcher } from "./revision-watcher.ts";

/** A board saves when it is left, and what it asks for then comes a moment after its window's page has ended. */
const LAST_CALLS_MS = 1000;

/** What boards need of the application. */
export interface BoardHost {
  readonly options: {
    shell: Pick<DesktopShell, "handleScheme" | "schemeAddress">;
    userDataDirectory: string;
  };
  readonly store: Pick<HostStore, "getLocalDesktopStore" | "withLocalRunFileReferenceWrite">;
  /** Tells the page. */
  send<Event extends keyof BoardEvents>(event: Event, payload: BoardEvents[Event]): void;
}

/** The boards that the page shows. They go with the page: one that is loaded again or closed gives none back. */
export class HostBoards {
  readonly #host: BoardHost;
  /** Grows with every page. A board that an earlier one has asked for is not to be opened any more. */
  #pageCount = 0;
  readonly #previews = new KanbanPreviewManager();
  /** Here and not in the page, whose last calls would be gone with it while they wait. */
  readonly #calls: KanbanCallsInOrder;
  readonly #revisions: KanbanKvRevisionWatcher;

  constructor(host: BoardHost) {
    this.#host = host;
    this.#calls = new KanbanCallsInOrder((call, projectId) =>
      carryOutKanbanCall(host.options.userDataDirectory, projectId, call),
    );
    const database = () => host.store.getLocalDesktopStore();
    this.#revisions = new KanbanKvRevisionWatcher({
      findFolder: async (projectId) =>
        path.join((await this.#openData(projectId)).kvStoreDir, "workflow"),
      readRevision: (projectId) => database().readWorkflowKVRevision(projectId),
      incrementRevision: (projectId) => database().incrementWorkflowKVRevision(projectId),
      onRevision: (revision) => host.send("onKanbanDataSourceRevisionChanged", revision),
    });
    host.options.shell.handleScheme(KANBAN_PREVIEW_PROTOCOL, (request) =>
      this.#previews.handle(request),
    );
  }

  async open(projectId: string): Promise<KanbanOpenResult> {
    const { options } = this.#host;
    const page = this.#pageCount;
    const project = await readLocalProjectSummary(projectId);
    const { manifest, state } = await this.#readConfigurations(project);
    const active = state.configurations.find(({ id }) => id === state.activeConfigurationId);
    const artifact = await readKanbanBoard(project.folderPath);
    const { availableDataSources, missingSourceIds } = classifyLocalKanbanDataSources(
      artifact.dataSources,
      await listRegisteredLocalProjects(),
    );
    const preview = await this.#previews.createSession(project.id, project.folderPath, artifact, {
      id: active?.id ?? "",
      name: active?.name ?? "",
      params: active ? createInjectedKanbanParams(manifest?.params ?? [], active.values) : {},
    });
    try {
      const { sessionId } = preview;
      const revisions = await this.#revisions.retainSession(sessionId, availableDataSources);
      if (page !== this.#pageCount) throw new Error("The window that asked for the board is gone.");
      return {
        project,
        manifest,
        ...state,
        preview: { ...preview, url: options.shell.schemeAddress(preview.url) },
        dataSourceRevisions: revisions,
        missingDataSourceIds: missingSourceIds,
      };
    } catch (error) {
      await this.release(preview.sessionId);
      throw error;
    }
  }

  async release(sessionId: string): Promise<void> {
    this.#previews.releaseSession(sessionId);
    await this.#revisions.releaseSession(sessionId);
  }

  /** How the board is configured now. */
  async readConfigurations(projectId: string): Promise<KanbanConfigurationSnapshot> {
    return this.#readConfigurations(await findCurrentProject(projectId));
  }

  /** Only boards have configurations. Every page that shows one hears of its new state. */
  async configure(
    projectId: string,
    change: KanbanConfigurationChange,
  ): Promise<KanbanConfigurationSnapshot> {
    const { store } = this.#host;
    const manifest = await readLocalKanbanManifest(projectId);
    const stored = await store.withLocalRunFileReferenceWrite((database) =>
      change(database, projectId, manifest?.params ?? []),
    );
    const state = leaveOutUndeclaredValues(stored, manifest?.params);
    // The project may have got another id meanwhile, by which the page knows it.
    const currentId = await findCurrentProjectId(projectId);
    this.#host.send("onKanbanConfigurationStateChanged", { projectId: currentId, ...state });
    return { manifest, state };
  }

  async carryOut(sessionId: string, nonce: string, value: unknown): Promise<unknown> {
    let call: KanbanBridgeCall;
    try {
      call = parseKanbanBridgeCall(value);
    } catch {
      throw kanbanBridgeFailure("KANBAN_BRIDGE_INVALID_REQUEST");
    }
    const projectId = this.#previews.resolveBridgeProject(sessionId, nonce, call);
    return this.#calls.carryOut(call, projectId);
  }

  /** For a page that has ended, or begins anew. */
  async leavePage(): Promise<void> {
    this.#pageCount += 1;
    const left = this.#previews.listSessions();
    await sleep(LAST_CALLS_MS, undefined, { ref: false });
    await Promise.all(left.map((sessionId) => this.release(sessionId)));
  }

  async close(): Promise<void> {
    this.#pageCount += 1;
    this.#previews.clear();
    await this.#revisions.clear();
  }

  async #readConfigurations(project: LocalProjectSummary): Promise<KanbanConfigurationSnapshot> {
    const { store } = this.#host;
    const manifest = await readKanbanManifest(project);
    const state = await ensureLocalKanbanConfigurationState(
      store.getLocalDesktopStore(),
      project.id,
      manifest,
      (write) => store.withLocalRunFileReferenceWrite(write),
    );
    return { manifest, state };
  }

  #openData(projectId: string) {
    return openLocalProjectData(this.#host.options.userDataDirectory, projectId);
  }
}
