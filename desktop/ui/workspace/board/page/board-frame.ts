import {
  createKanbanBridgeError,
  KANBAN_BRIDGE_MAX_PENDING_REQUESTS,
  KANBAN_BRIDGE_REQUEST_MESSAGE,
  KANBAN_BRIDGE_REQUEST_TIMEOUT_MS,
  KANBAN_BRIDGE_RESPONSE_MESSAGE,
  KANBAN_CONFIGURATION_MESSAGE,
  KANBAN_DATA_SOURCE_REVISION_MESSAGE,
  KANBAN_LEAVE_PATH,
  KANBAN_PREVIEW_READY_MESSAGE,
  kanbanBridgeFailure,
  parseKanbanBridgeCall,
  type KanbanBridgeCall,
  type KanbanBridgeResult,
  type KanbanHostMessage,
  type KanbanInjectedConfiguration,
} from "@orvanta/shared/kanban-project";
import { isRecord } from "@orvanta/shared/json";

/** The page of an open board, which somebody else has written. */
export interface BoardPage {
  url: string;
  /** Tells its messages from those of any other page. */
  nonce: string;
  /** Does what the page asks for. Of a failure it learns the code alone, and only one that it may know. */
  carryOut(call: KanbanBridgeCall): Promise<unknown>;
  /** Called once, when the page is gone for good. */
  release(): void;
}

export interface DataSourceRevision {
  sourceId: string;
  revision: string;
}

export type BoardFrameState = "loading" | "ready" | "failed";

const READY_TIMEOUT_MS = 10_000;

/** A page that is left has so long to save; it is done when it has asked for nothing for a while. */
const FAREWELL_MS = 1000;
const FAREWELL_QUIET_MS = 150;

/**
 * Shows a board's page and answers what it asks for, until it is left. Every message is either ignored or
 * answered: nothing that the page sends makes this window fail.
 */
export class BoardFrame {
  readonly element = document.createElement("iframe");
  readonly #page: BoardPage;
  readonly #onState: (state: BoardFrameState) => void;
  readonly #listening = new AbortController();
  readonly #readyTimer: ReturnType<typeof setTimeout>;
  #pendingCount = 0;
  #lastRequestAt = 0;
  #configuration: KanbanInjectedConfiguration | undefined;
  #revisions: readonly DataSourceRevision[] = [];

  constructor(page: BoardPage, onState: (state: BoardFrameState) => void) {
    this.#page = page;
    this.#onState = onState;
    // Its scripts run, without an origin and without a way to anything else.
    this.element.setAttribute("sandbox", "allow-scripts");
    this.element.src = page.url;
    this.element.addEventListener("load", () => {
      this.#tellConfiguration();
      this.#tellRevisions();
    });
    const { signal } = this.#listening;
    window.addEventListener("message", (event) => this.#onMessage(event), { signal });
    // Neither a missing page nor a broken script tells of itself.
    this.#readyTimer = setTimeout(() => onState("failed"), READY_TIMEOUT_MS);
  }

  configure(configuration: KanbanInjectedConfiguration | undefined): void {
    this.#configuration = configuration;
    this.#tellConfiguration();
  }

  tellRevisions(revisions: readonly DataSourceRevision[]): void {
    this.#revisions = revisions;
    this.#tellRevisions();
  }

  /**
   * Takes the page out of sight, where it hears that it is left and saves what it has not yet. To be called
   * while it still stands in the document: a frame that is taken out ends at once.
   */
  async leave(): Promise<void> {
    clearTimeout(this.#readyTimer);
    document.body.moveBefore(this.element, null);
    Object.assign(this.element, { inert: true, title: "" });
    // Where nothing of it is in sight, its timers would run once a second.
    this.element.style.cssText =
      "position: fixed; inset: 0 auto auto 0; width: 1px; height: 1px; opacity: 0";
    this.element.src = new URL(KANBAN_LEAVE_PATH, this.#page.url).href;
    const end = Date.now() + FAREWELL_MS;
    this.#lastRequestAt = Date.now();
    while (Date.now() < end) {
      await new Promise((resolve) => setTimeout(resolve, 25));
      const isQuiet = Date.now() - this.#lastRequestAt >= FAREWELL_QUIET_MS;
      if (isQuiet && this.#pendingCount === 0) break;
    }
    this.#listening.abort();
    this.element.remove();
    this.#page.release();
  }

  #post(message: KanbanHostMessage): void {
    this.element.contentWindow?.postMessage(message, "*");
  }

  #tellConfiguration(): void {
    const { nonce } = this.#page;
    const configuration = this.#configuration;
    if (configuration) this.#post({ type: KANBAN_CONFIGURATION_MESSAGE, nonce, configuration });
  }

  #tellRevisions(): void {
    const { nonce } = this.#page;
    for (const { sourceId, revision } of this.#revisions) {
      this.#post({ type: KANBAN_DATA_SOURCE_REVISION_MESSAGE, nonce, sourceId, revision });
    }
  }

  #onMessage({ source, data }: MessageEvent): void {
    if (source !== this.element.contentWindow || !isRecord(data)) return;
    const { type, nonce, requestId, ...call } = data;
    if (nonce !== this.#page.nonce) return;
    if (type === KANBAN_PREVIEW_READY_MESSAGE) {
      clearTimeout(this.#readyTimer);
      this.#onState("ready");
    } else if (type === KANBAN_BRIDGE_REQUEST_MESSAGE) {
      void this.#answer(requestId, call);
    }
  }

  async #answer(requestId: unknown, call: object): Promise<void> {
    let result: KanbanBridgeResult;
    try {
      result = { ok: true, value: await this.#carryOut({ requestId, ...call }) };
    } catch (error) {
      result = { ok: false, error: createKanbanBridgeError(error) };
    }
    this.#post({
      type: KANBAN_BRIDGE_RESPONSE_MESSAGE,
      nonce: this.#page.nonce,
      requestId: typeof requestId === "string" ? requestId : "",
      ...result,
    });
  }

  async #carryOut(request: object): Promise<unknown> {
    if (this.#pendingCount >= KANBAN_BRIDGE_MAX_PENDING_REQUESTS) {
      throw kanbanBridgeFailure("KANBAN_BRIDGE_BUSY");
    }
    let call: KanbanBridgeCall;
    try {
      call = parseKanbanBridgeCall(request);
    } catch {
      throw kanbanBridgeFailure("KANBAN_BRIDGE_INVALID_REQUEST");
    }
    this.#pendingCount += 1;
    const timeout = Promise.withResolvers<never>();
    const timer = setTimeout(
      () => timeout.reject(kanbanBridgeFailure("KANBAN_BRIDGE_TIMEOUT")),
      KANBAN_BRIDGE_REQUEST_TIMEOUT_MS,
    );
    try {
      return await Promise.race([this.#page.carryOut(call), timeout.promise]);
    } finally {
      clearTimeout(timer);
      this.#pendingCount -= 1;
      this.#lastRequestAt = Date.now();
    }
  }
}
