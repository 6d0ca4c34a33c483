import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { KanbanCallsInOrder, kanbanBridgeFailure } from "@orvanta/shared/kanban-project";
import { createStore } from "zustand/vanilla";
import { untilLeftWorkIsSaved } from "../../../kit/unsaved-work/index.ts";
import {
  apiClient,
  createApiClient,
  isApiSuccess,
  readApiData,
  type ApiClient,
  type ApiResponse,
  type Cancellable,
  type ServerKanbanConfigurations,
  type ServerKanbanWorkspace,
} from "../../../server/index.ts";
import { noteDataOwner } from "../../../store/index.ts";
import {
  changeStoredValues,
  ConfigurationDrafts,
  type BoardConfigurations,
} from "../configurations/index.ts";
import type { OpenBoard } from "../open-board-view.tsx";
import { BoardFrame } from "../page/index.ts";
import { followDataRevisions } from "./data-revisions.ts";
import {
  KANBAN_PREVIEW_CAPABILITY_REFRESH_LEAD_MS,
  scheduleKanbanPreviewCapabilityRefresh,
} from "./preview-renewal.ts";

type Preview = ServerKanbanWorkspace["preview"];

interface ServerBoardState {
  board?: OpenBoard;
  isLoading: boolean;
  /** Why there is none, or why the address of its page could not be renewed. */
  error?: string;
}

/**
 * The board of a server project in one of its versions: its page, which gets a new address before the old one
 * expires, its configurations, and word of new data.
 *
 * Loads and changes of the configurations go to the server one after the other, so that each answer tells all
 * that was changed before it.
 */
export class ServerBoard {
  readonly store = createStore<ServerBoardState>(() => ({ isLoading: true }));
  readonly #projectId: string;
  readonly #target: string;
  readonly #ownClient = createApiClient(apiClient.baseUrl, apiClient.token);
  readonly #isSameOwner = noteDataOwner();
  readonly #operations: BoardConfigurations["operations"];
  /** What is shown as soon as there is a page. */
  #content: Omit<OpenBoard, "frame"> | undefined;
  #frame: BoardFrame | undefined;
  #preview: Preview | undefined;
  /** Grows with every load and when the board is closed: what began before comes too late. */
  #generation = 0;
  #lastExchange: Promise<unknown> = Promise.resolve();
  /** Ends when a change tells the same. */
  #configurationsReading = new AbortController();
  #cancelRenewal = () => {};
  #isRenewalFailed = false;
  /** While one goes on, whoever wants another waits for it. */
  #renewal: Promise<void> | undefined;
  #revisions: { resolvedTarget: string; end: AbortController } | undefined;

  constructor(projectId: string, target: string) {
    this.#projectId = projectId;
    this.#target = target;
    this.#operations = this.#createOperations();
  }

  /** Also for a project that has changed. Whoever is at work in its page goes on with what is there. */
  open(): void {
    if (!this.#frame?.isInUse) void this.#load();
  }

  async #load(): Promise<void> {
    const generation = this.#begin();
    this.#change({ isLoading: true });
    const answer = await this.#inTurn(async () => {
      await untilLeftWorkIsSaved(ConfigurationDrafts);
      return generation === this.#generation ? this.#askForBoard() : undefined;
    });
    if (!answer || generation !== this.#generation) return;
    try {
      this.#show(readApiData(answer));
    } catch (reason) {
      const error = translateOrvantaError(reason, translateDesktop("kanbanLoadWorkspaceFailed"));
      this.#change({ isLoading: false, error });
    }
  }

  readonly retry = (): void => {
    // A failure leaves what is shown.
    if (this.#isRenewalFailed || this.#frame?.isInUse) this.#renew().catch(() => {});
    else void this.#load();
  };

  /** A later load opens it again. */
  close(): void {
    this.#begin();
    this.#revisions?.end.abort();
    this.#revisions = undefined;
  }

  /** What is saved when somebody else signs in still belongs to the board's own user. Their key may be renewed. */
  get #client(): ApiClient {
    if (this.#isSameOwner()) this.#ownClient.token = apiClient.token;
    return this.#ownClient;
  }

  #begin(): number {
    this.#cancelRenewal();
    this.#renewal = undefined;
    this.#isRenewalFailed = false;
    this.#leaveFrame();
    return (this.#generation += 1);
  }

  #leaveFrame(): void {
    void this.#frame?.leave();
    this.#frame = undefined;
  }

  #change(state: ServerBoardState): void {
    this.store.setState(state, true);
  }

  #changeContent(changes: Partial<Omit<OpenBoard, "frame">>): void {
    if (!this.#content) return;
    this.#content = { ...this.#content, ...changes };
    if (this.#frame) this.#showBoard();
  }

  #showBoard(): void {
    const frame = this.#frame;
    this.#change({
      isLoading: false,
      board: frame && { ...this.#content!, frame },
      error: this.#isRenewalFailed
        ? translateDesktop("kanbanPreviewCredentialRenewalFailed")
        : undefined,
    });
  }

  #inTurn<Answer>(exchange: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#lastExchange.then(exchange);
    this.#lastExchange = answer.catch(() => {}); // Whoever asked hears of it.
    return answer;
  }

  #askForBoard(options: Cancellable = {}): Promise<ApiResponse<ServerKanbanWorkspace>> {
    return this.#client.getKanbanWorkspace(this.#projectId, this.#target, options);
  }

  #show(workspace: ServerKanbanWorkspace): void {
    const { manifest, configurations, activeConfigurationId, preview, resolvedTarget } = workspace;
    this.#openPage(preview);
    this.#content = {
      revisions: [],
      ...this.#content,
      configurations: {
        params: manifest?.params ?? [],
        configurations,
        activeConfigurationId,
        operations: this.#operations,
      },
    };
    this.#showBoard();
    this.#renewBeforeEnd(preview);
    this.#follow(resolvedTarget);
  }

  #openPage(preview: Preview): void {
    const url = resolvePreviewUrl(preview.url, this.#ownClient.baseUrl);
    // First, for the new page waits until the one before it has saved.
    this.#leaveFrame();
    this.#preview = preview;
    const calls = new KanbanCallsInOrder(async (call, projectId) => {
      const answer = await this.#client.invokeKanbanBridge(projectId, this.#target, call);
      // The page is not to learn what the server says.
      if (!isApiSuccess(answer)) throw kanbanBridgeFailure("KANBAN_BRIDGE_SERVER_ERROR");
      return answer.data;
    });
    this.#frame = new BoardFrame({
      url,
      nonce: preview.nonce,
      carryOut: (call) => calls.carryOut(call, this.#projectId),
      hurry: () => calls.hurry(),
    });
  }

  #renewBeforeEnd({ expiresAt }: Preview, minDelayMs?: number): void {
    this.#cancelRenewal();
    this.#cancelRenewal = scheduleKanbanPreviewCapabilityRefresh({
      expiresAt,
      minDelayMs,
      refresh: () => this.#renew(),
      onFailure: ({ expired }) => {
        if (!expired || this.#isRenewalFailed) return;
        this.#isRenewalFailed = true;
        if (!this.#frame?.isInUse) this.#leaveFrame();
        this.#showBoard();
      },
    });
  }

  #renew(): Promise<void> {
    return (this.#renewal ??= this.#replacePage().finally(() => (this.#renewal = undefined)));
  }

  async #replacePage(): Promise<void> {
    const generation = this.#generation;
    const answer = await this.#askForBoard();
    if (generation !== this.#generation) return;
    const { preview, resolvedTarget } = readApiData(answer);
    const { url, nonce } = this.#preview!;
    const isSame = preview.url === url && preview.nonce === nonce;
    // What is begun there counts for more than what the page may load later.
    if (!this.#frame || !(isSame || this.#frame.isInUse)) this.#openPage(preview);
    this.#isRenewalFailed = false;
    this.#showBoard();
    this.#follow(resolvedTarget);
    // Where the clocks differ, or no address is good for long, the page must not be loaded without end.
    this.#renewBeforeEnd(preview, KANBAN_PREVIEW_CAPABILITY_REFRESH_LEAD_MS);
  }

  #follow(resolvedTarget: string): void {
    if (this.#revisions?.resolvedTarget === resolvedTarget) return;
    this.#revisions?.end.abort();
    const end = new AbortController();
    const revisions = (this.#revisions = { resolvedTarget, end });
    const tell = this.#changeContent.bind(this);
    void followDataRevisions(this.#projectId, resolvedTarget, tell, end.signal).then(() => {
      // The next load begins anew.
      if (this.#revisions === revisions) this.#revisions = undefined;
    });
  }

  #createOperations(): BoardConfigurations["operations"] {
    const id = this.#projectId;
    const target = this.#target;
    type Ask = () => Promise<ApiResponse<ServerKanbanConfigurations>>;
    const change = (ask: Ask, isChoice = false) => {
      this.#configurationsReading.abort();
      return this.#inTurn(async () => {
        try {
          this.#takeConfigurations(readApiData(await ask()), isChoice);
        } catch (failure) {
          this.#readConfigurations();
          throw failure;
        }
      });
    };
    const choose = (ask: Ask) => change(ask, true);
    return {
      create: () => choose(() => this.#client.createKanbanConfiguration(id, target)),
      duplicate: (source) =>
        choose(() => this.#client.createKanbanConfiguration(id, target, source)),
      select: (configuration) =>
        choose(() => this.#client.selectKanbanConfiguration(id, target, configuration)),
      rename: (configuration, name, signal) =>
        change(() =>
          this.#client.patchKanbanConfiguration(id, configuration, { target, name }, { signal }),
        ),
      remove: (configuration, signal) =>
        change(() => this.#client.deleteKanbanConfiguration(id, target, configuration, { signal })),
      save: (configuration, changes) =>
        change(async () => {
          // Another device may have changed other values of it.
          const stored = readApiData(await this.#askForBoard());
          const values = changeStoredValues(stored, configuration, changes);
          return this.#client.patchKanbanConfiguration(id, configuration, { target, values });
        }),
    };
  }

  /** After a failed change: the server may have made it all the same, or what it was for is gone. */
  #readConfigurations(): void {
    this.#configurationsReading = new AbortController();
    const { signal } = this.#configurationsReading;
    this.#inTurn(async () =>
      this.#takeConfigurations(readApiData(await this.#askForBoard({ signal }))),
    ).catch(() => {}); // Those that are shown stay.
  }

  /** The one that is shown stays until this window chooses another: other devices choose for themselves. */
  #takeConfigurations(answer: ServerKanbanConfigurations, isChoice = false): void {
    if (!this.#content) return;
    const { resolvedTarget, configurations } = answer;
    const shown = this.#content.configurations;
    const isShownListed = configurations.some(({ id }) => id === shown.activeConfigurationId);
    const { activeConfigurationId } = isChoice || !isShownListed ? answer : shown;
    this.#changeContent({ configurations: { ...shown, configurations, activeConfigurationId } });
    if (this.#revisions) this.#follow(resolvedTarget);
  }
}

/** The page gets the server's data through this window, so no other server may be the one that shows it. */
function resolvePreviewUrl(url: string, serverUrl: string): string {
  const server = URL.parse(`${serverUrl.replace(/\/+$/, "")}/`);
  const page = URL.parse(url, server?.href);
  if (!server || !page || !/^https?:$/.test(page.protocol) || page.origin !== server.origin) {
    throw Object.assign(new Error(translateDesktop("kanbanPreviewUrlInvalid")), {
      code: "KANBAN_PREVIEW_URL_INVALID",
    });
  }
  return page.href;
}
