/** The boards of a server, made of the same pieces as those of an application. */
import { randomUUID } from "node:crypto";
import { EventEmitter, on } from "node:events";
import { readFileSync } from "node:fs";
import path from "node:path";
import {
  createInjectedKanbanParams,
  readKanbanArtifactConfig,
  resolveKanbanWorkflowKvDataSource,
  sanitizeKanbanValues,
  type DataSourceRevision,
  type KanbanArtifactConfig,
  type KanbanBridgeCall,
  type KanbanManifest,
} from "@orvanta/shared/kanban-project";
import { createLocalWorkflowPersistentValueContext } from "orvanta";
import {
  carryOutKanbanCallOn,
  createLocalKanbanConfiguration,
  ensureLocalKanbanConfigurationState,
  KANBAN_PREVIEW_PROTOCOL,
  KanbanKvRevisionWatcher,
  KanbanPreviewManager,
  readKanbanManifest,
} from "../../../desktop/host/boards/index.ts";
import type {
  KanbanConfigurationState,
  LocalDesktopStore,
} from "../../../desktop/host/store/index.ts";
import { ApiFailure } from "../endpoint.ts";
import { openRecords } from "../records.ts";
import type { ServerState } from "../state.ts";
import { readProject, resolveTarget } from "./store.ts";

/** A board as it is in one version. */
interface Board {
  id: string;
  /**
   * The version of the release, or "draft" where the target leads to no release.
   */
  resolvedTarget: string;
  folder: string;
  artifact: KanbanArtifactConfig;
  manifest?: KanbanManifest;
}

export interface BoardAnswer extends KanbanConfigurationState {
  resolvedTarget: string;
}

export type ConfigurationChange =
  | { type: "create"; sourceConfigurationId?: string }
  | { type: "update"; id: string; name?: string; values?: Record<string, string> }
  | { type: "select" | "delete"; id: string };

/**
 * The preview manager uses addresses with this prefix; open swaps it for BOARD_PAGES, and showPage
 * swaps it back.
 */
const PREVIEWS = `${KANBAN_PREVIEW_PROTOCOL}://preview/`;
/** Where the pages of boards stand on this server. */
export const BOARD_PAGES = "/board-pages/";
const HEARTBEAT_MS = 5000;

/**
 * Opening, configuring, calling and following a board each resolve it afresh from project and
 * target, so no board is held between calls. Configurations live in the records, preview sessions
 * in the manager, and changes of data travel from the watcher through one emitter to the stream
 * they belong to.
 */
export class ServerBoards {
  readonly #state: ServerState;
  /**
   * Holds the sessions that open creates and showPage serves, so both have to use this one
   * instance.
   */
  readonly #pages = new KanbanPreviewManager();
  /** By stream. */
  readonly #events = new EventEmitter().setMaxListeners(0);
  readonly #revisions: KanbanKvRevisionWatcher;

  constructor(state: ServerState) {
    this.#state = state;
    const records = openRecords(state);
    this.#revisions = new KanbanKvRevisionWatcher({
      // In base64url a project id contains no slash, so it stays a single folder name whatever the
      // id looks like.
      findFolder: async (projectId) =>
        path.join(state.dataDir, "values/workflow", Buffer.from(projectId).toString("base64url")),
      readRevision: (projectId) => records.readWorkflowKVRevision(projectId),
      incrementRevision: (projectId) => records.incrementWorkflowKVRevision(projectId),
      // The session id is the stream id that followData has retained. It names the event, and the
      // listener gets only the rest.
      onRevision: ({ sessionId, ...revision }) => this.#events.emit(sessionId, revision),
    });
    // Watching ends with the server and not with a reader, since followData leaves its session
    // retained.
    state.closing.addEventListener("abort", () => void this.#revisions.clear());
  }

  /**
   * Answers with the configurations, the manifest and a new preview session, which is created with
   * the values that the active configuration has at this moment.
   */
  async open(projectId: string, target: string) {
    const board = await this.#find(projectId, target);
    // A board without a manifest is treated as one without params, so the client gets a manifest
    // either way.
    const { id, folder, artifact, manifest = { version: 1, params: [] } } = board;
    const answer = await this.#readConfigurations(board);
    // This id is a configuration's and hides that of the board. Where none matches, the session
    // gets an empty id, an empty name and no params.
    const active = answer.configurations.find(({ id }) => id === answer.activeConfigurationId);
    const { sessionId, nonce, url } = await this.#pages.createSession(id, folder, artifact, {
      id: active?.id ?? "",
      name: active?.name ?? "",
      params: active ? createInjectedKanbanParams(manifest.params, active.values) : {},
    });
    const { previewLifetimeMs } = this.#state;
    // A waiting release doesn't keep the process alive, because the timer is unreferenced. The
    // client learns the same lifetime from expiresAt.
    setTimeout(() => this.#pages.releaseSession(sessionId), previewLifetimeMs).unref();
    const expiresAt = new Date(Date.now() + previewLifetimeMs).toISOString();
    const preview = { url: url.replace(PREVIEWS, BOARD_PAGES), nonce, expiresAt };
    return { ...answer, manifest, preview };
  }

  /**
   * Turns the public address back into the one the manager knows: /board-pages/a/index.html
   * becomes a/index.html under the preview prefix. Only the path is used, so host and query are
   * dropped.
   */
  async showPage(address: string): Promise<Response> {
    const { pathname } = new URL(address);
    const url = pathname.replace(BOARD_PAGES, PREVIEWS);
    const { status, headers, body } = await this.#pages.handle({ url });
    return new Response(body as BodyInit, { status, headers });
  }

  /**
   * Applies one change and then reads the whole state again, so the answer shows what became of
   * the list and of the active configuration.
   */
  async configure(
    projectId: string,
    target: string,
    change: ConfigurationChange,
  ): Promise<BoardAnswer> {
    const board = await this.#find(projectId, target);
    const records = openRecords(this.#state);
    const params = board.manifest?.params ?? [];
    switch (change.type) {
      case "create": {
        const { sourceConfigurationId: source } = change;
        // With a source the new configuration is a copy of it; without one, or with an empty id,
        // it is made from the params of the manifest.
        if (source) records.duplicateKanbanConfiguration(board.id, source);
        else createLocalKanbanConfiguration(records, board.id, params);
        break;
      }
      case "update": {
        const { id, name, values } = change;
        // Missing values stay undefined and aren't sanitized, so a mere change of name passes no
        // values on.
        const updates = { name, values: values && sanitizeKanbanValues(params, values) };
        records.updateKanbanConfiguration(board.id, id, updates);
        break;
      }
      case "select":
        records.selectKanbanConfiguration(board.id, change.id);
        break;
      case "delete":
        records.deleteKanbanConfiguration(board.id, change.id);
    }
    return this.#readConfigurations(board);
  }

  /**
   * Carries out a call from the page of a board on stored values. Both sets of values are the
   * board's own, except for dataSource.kv.getValue, where the second set belongs to the project
   * behind the data source and the key must be granted first.
   */
  async carryOut(projectId: string, target: string, call: KanbanBridgeCall): Promise<unknown> {
    const { id, artifact } = await this.#find(projectId, target);
    let sourceId = id;
    if (call.operation === "dataSource.kv.getValue") {
      const { sourceId: name, key } = call.input as { sourceId: string; key: string };
      sourceId = resolveKanbanWorkflowKvDataSource(artifact.dataSources, name, key).projectId;
      // The grants are kept by the project that owns the data, listed by board id, and no entry
      // means no access. A grant is a prefix: "public/" admits "public/a" but not "private/a".
      const grants = readProject(this.#state, sourceId).dataSourceGrants[id] ?? [];
      if (!grants.some((prefix) => key.startsWith(prefix))) {
        throw new ApiFailure(403, `The board may not read "${key}".`);
      }
    }
    const [own, source] = [id, sourceId].map((workflowName) =>
      createLocalWorkflowPersistentValueContext({
        rootDir: path.join(this.#state.dataDir, "values"),
        workflowName,
      }),
    );
    const data = { boardValues: own!.workflow, workflowValues: source!.workflow };
    return carryOutKanbanCallOn({ ...data, knowledge: { persistentValue: own! } }, call);
  }

  /** What the data of the board is at, then every change of it. */
  async *followData(projectId: string, target: string): AsyncGenerator<[event: string, unknown]> {
    const { resolvedTarget, artifact } = await this.#find(projectId, target);
    // Each reader has a stream of its own, so an event reaches only the reader it was emitted for.
    const stream = randomUUID();
    // The heartbeat is an event without a revision; the loop below tells the two apart by that.
    const heartbeat = setInterval(() => this.#events.emit(stream, undefined), HEARTBEAT_MS).unref();
    try {
      // Listening has to start before the session is retained: events are buffered from here on,
      // so a revision that arrives while the snapshot is made isn't lost. When the server closes,
      // the signal makes the loop throw.
      const changes = on(this.#events, stream, { signal: this.#state.closing });
      const revisions = await this.#revisions.retainSession(stream, artifact.dataSources);
      yield ["snapshot", { resolvedTarget, revisions }];
      for await (const [revision] of changes as AsyncIterable<[DataSourceRevision?]>) {
        yield revision ? ["revision", revision] : ["heartbeat", {}];
      }
    } finally {
      clearInterval(heartbeat);
      // The data is watched on, for a reader that comes back asks what has changed meanwhile.
    }
  }

  async #readConfigurations({ id, resolvedTarget, manifest }: Board): Promise<BoardAnswer> {
    const records = openRecords(this.#state);
    // The callback gets the records that are already open here, so the change runs on the same
    // store that is read from.
    const write = async <T>(change: (database: LocalDesktopStore) => T) => change(records);
    const state = await ensureLocalKanbanConfigurationState(records, id, manifest, write);
    return { resolvedTarget, ...state };
  }

  /**
   * Package and manifest are read from the folder each time, so a replaced draft shows at the next
   * call.
   */
  async #find(projectId: string, target: string): Promise<Board> {
    const { project, release, folder } = resolveTarget(this.#state, projectId, target);
    const { id, name, projectType } = project;
    const packageJson = JSON.parse(readFileSync(path.join(folder, "package.json"), "utf8"));
    return {
      id,
      resolvedTarget: release?.version ?? "draft",
      folder,
      artifact: readKanbanArtifactConfig(packageJson),
      manifest: await readKanbanManifest({ name, projectType, folderPath: folder }),
    };
  }
}
