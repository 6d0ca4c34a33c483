import { getCurrentLocale } from "@orvanta/shared/i18n";
import {
  createKanbanBridgeError,
  KANBAN_BRIDGE_MAX_PENDING_REQUESTS,
  KANBAN_BRIDGE_REQUEST_MESSAGE,
  KANBAN_BRIDGE_REQUEST_TIMEOUT_MS,
  KANBAN_BRIDGE_RESPONSE_MESSAGE,
  KANBAN_CONFIGURATION_MESSAGE,
  KANBAN_DATA_SOURCE_REVISION_MESSAGE,
  KANBAN_PREVIEW_READY_MESSAGE,
  kanbanBridgeFailure,
  parseKanbanBridgeCall,
  type DataSourceRevision,
  type KanbanBridgeCall,
  type KanbanBridgeResult,
  type KanbanHostMessage,
  type KanbanInjectedConfiguration,
} from "@orvanta/shared/kanban-project";
import { isRecord } from "@orvanta/shared/json";
import { createStore } from "zustand/vanilla";
import { registerUnsavedWork, untilLeftWorkIsSaved } from "../../../kit/unsaved-work/index.ts";
import { keepKeyboardFrom } from "./keep-keyboard.ts";

/** The page of an open board, which somebody else has written. */
interface BoardPage {
  url: string;
  /** Tells its messages from those of any other page. */
  nonce: string;
  /** Does what the page asks for. Of a failure it learns the code alone, and only one that it may know. */
  carryOut(call: KanbanBridgeCall): Promise<unknown>;
  /** Called when the window may end: what waits in it would be gone with it. */
  hurry?(): void;
  /** Called once, when the page is gone for good. */
  release?(): void;
}

type BoardFrameState = "loading" | "ready" | "failed";

const READY_TIMEOUT_MS = 10_000;

/** A page that is left has so long to say that it has saved, not counting what it waits for, and so long in all. */
const FAREWELL_MS = 5000;
const MAX_FAREWELL_MS = 15_000;
/** For the page of a server that is older, which never says it. */
const SILENT_FAREWELL_MS = 1000;
/** Of a longer pause between two looks, only this counts: then this window was busy, and has heard nothing. */
const MAX_LOOK_MS = 50;

/**
 * A page whose messages of a second take longer leaves this window no time for anything else. Live data is a few
 * hundred small ones; all the records of a large file may take a second.
 */
const MAX_HEARING_MS = 2000;
/** What a message takes beside the reading of its data. */
const MESSAGE_MS = 0.4;

/** Where nothing of a frame is in sight, its timers run once a second. */
const OUT_OF_SIGHT = "position: fixed; inset: 0 auto auto 0; width: 1px; height: 1px; opacity: 0";

/**
 * Runs a board's page and answers what it asks for, until it is left. A view that shows it borrows its frame:
 * one that is taken out of the document ends at once, and with it what its page has not saved.
 *
 * Every message is either ignored or answered: nothing that the page sends makes this window fail.
 */
export class BoardFrame {
  readonly store = createStore<BoardFrameState>(() => "loading");
  readonly #page: BoardPage;
  readonly #element = document.createElement("iframe");
  readonly #listening = new AbortController();
  readonly #hasHadKeyboard: () => boolean;
  readonly #leaveWork: () => Promise<void>;
  #isLeft = false;
  #readyTimer: ReturnType<typeof setTimeout> | undefined;
  #hearingMs = 0;
  #pendingCount = 0;
  #tellsWhenSaved = false;
  #savedAt = 0;
  #configuration: KanbanInjectedConfiguration | undefined;
  #revisions: readonly DataSourceRevision[] = [];

  constructor(page: BoardPage) {
    this.#page = page;
    // Its scripts run and hear of its forms, without an origin and without a way to anything else.
    this.#element.setAttribute("sandbox", "allow-scripts allow-forms");
    this.#element.allow = "clipboard-write";
    this.#element.addEventListener("load", () => {
      this.#tellConfiguration();
      this.#tellRevisions();
    });
    this.#element.addEventListener("error", () => this.#stop());
    const { signal } = this.#listening;
    window.addEventListener("message", (event) => this.#onMessage(event), { signal });
    for (const end of ["beforeunload", "pagehide"]) {
      window.addEventListener(end, () => page.hurry?.(), { signal });
    }
    this.#hasHadKeyboard = keepKeyboardFrom(this.#element, signal);
    document.body.append(this.#element);
    this.hide();
    this.#leaveWork = registerUnsavedWork({ save: () => this.#save(), kind: BoardFrame });
    void untilLeftWorkIsSaved(BoardFrame).then(() => this.#load());
  }

  show(place: HTMLElement): void {
    this.#move(place, true);
  }

  hide(): void {
    this.#move(document.body, false);
  }

  /** Whether its page has ended without being left. */
  get isStopped(): boolean {
    return !this.#element.isConnected;
  }

  /** Whether somebody has been at work in its page: a new one would not know what they have begun. */
  get isInUse(): boolean {
    return this.#hasHadKeyboard() && this.store.getState() === "ready";
  }

  setTitle(title: string): void {
    this.#element.title = title;
  }

  configure(configuration: KanbanInjectedConfiguration | undefined): void {
    this.#configuration = configuration;
    this.#tellConfiguration();
  }

  tellRevisions(revisions: readonly DataSourceRevision[]): void {
    this.#revisions = revisions;
    this.#tellRevisions();
  }

  /** Ends the page, after it has saved. */
  async leave(): Promise<void> {
    this.#isLeft = true;
    clearTimeout(this.#readyTimer);
    await this.#leaveWork();
    this.#listening.abort();
    this.#element.remove();
    this.#page.release?.();
  }

  #move(place: HTMLElement, isInSight: boolean): void {
    if (this.isStopped) return;
    place.moveBefore(this.#element, null);
    this.#element.style.cssText = isInSight ? "" : OUT_OF_SIGHT;
    this.#element.inert = !isInSight;
  }

  #load(): void {
    if (this.#isLeft) return;
    this.#element.src = this.#page.url;
    // Neither a missing page nor a broken script tells of itself.
    this.#readyTimer = setTimeout(() => this.#change("failed"), READY_TIMEOUT_MS);
  }

  /** Lets the page hear that it is left, though it stays, and waits until it has saved what it has not yet. */
  async #save(): Promise<void> {
    if (this.store.getState() !== "ready") return;
    const start = performance.now();
    // No frame is let go there.
    this.#element.src = new URL("/leave", location.href).href;
    const farewellMs = this.#tellsWhenSaved ? FAREWELL_MS : SILENT_FAREWELL_MS;
    let now = start;
    let idleMs = 0;
    while (this.#savedAt < start && idleMs < farewellMs && now - start < MAX_FAREWELL_MS) {
      await new Promise((resolve) => setTimeout(resolve, 10));
      const last = now;
      now = performance.now();
      if (this.#pendingCount === 0) idleMs += Math.min(now - last, MAX_LOOK_MS);
    }
  }

  #stop(): void {
    clearTimeout(this.#readyTimer);
    this.#listening.abort();
    this.#element.remove();
    this.#change("failed");
  }

  #change(state: BoardFrameState): void {
    this.store.setState(state, true);
  }

  #post(message: KanbanHostMessage): void {
    this.#element.contentWindow?.postMessage(message, "*");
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

  #onMessage(event: MessageEvent): void {
    const page = this.#element.contentWindow;
    if (!isWithin(event.source, page)) return;
    const start = performance.now();
    // The browser makes its records when they are asked for.
    const data: unknown = event.source === page && event.data;
    this.#addHearing(MESSAGE_MS + performance.now() - start);
    if (this.#hearingMs > MAX_HEARING_MS) return this.#stop();
    if (!isRecord(data)) return;
    const { type, nonce, requestId, ...call } = data;
    if (nonce !== this.#page.nonce) return;
    if (type === KANBAN_PREVIEW_READY_MESSAGE) {
      clearTimeout(this.#readyTimer);
      this.#tellsWhenSaved = "hasSaved" in data;
      if (data["hasSaved"] === true) this.#savedAt = performance.now();
      this.#change("ready");
    } else if (type === KANBAN_BRIDGE_REQUEST_MESSAGE) {
      void this.#answer(requestId, call);
    }
  }

  #addHearing(ms: number): void {
    // Not by the clock: a timer waits until the messages before it are heard, however long that takes.
    if (this.#hearingMs === 0) setTimeout(() => (this.#hearingMs = 0), 1000);
    this.#hearingMs += ms;
  }

  async #answer(requestId: unknown, call: object): Promise<void> {
    const answer = (result: KanbanBridgeResult) =>
      this.#post({
        type: KANBAN_BRIDGE_RESPONSE_MESSAGE,
        nonce: this.#page.nonce,
        requestId: typeof requestId === "string" ? requestId : "",
        ...result,
      });
    try {
      answer({ ok: true, value: await this.#carryOut({ requestId, ...call }) });
    } catch (error) {
      // Also where what it has stored is too deep to be sent.
      answer({ ok: false, error: createKanbanBridgeError(error) });
    }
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
    if (call.operation === "runtime.getLocale") return getCurrentLocale();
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
    }
  }
}

/** A page may hold frames of its own, which reach this window, too. */
function isWithin(source: MessageEventSource | null, frame: Window | null): boolean {
  if (!(source && "parent" in source)) return false;
  return source === frame || (source !== source.parent && isWithin(source.parent, frame));
}
