/** The script that gives the page of a board its `orvantaKanban`, the one way out of its frame. */
import { isKanbanJsonValue } from "./bridge-calls.ts";
import { KANBAN_BRIDGE_GENERIC_ERROR, KANBAN_BRIDGE_SAFE_ERRORS } from "./bridge-errors.ts";
import {
  KANBAN_BRIDGE_MAX_PENDING_REQUESTS,
  KANBAN_BRIDGE_REQUEST_MESSAGE,
  KANBAN_BRIDGE_REQUEST_TIMEOUT_MS,
  KANBAN_BRIDGE_RESPONSE_MESSAGE,
  KANBAN_CONFIGURATION_CHANGE_EVENT,
  KANBAN_CONFIGURATION_MESSAGE,
  KANBAN_DATA_SOURCE_REVISION_MESSAGE,
  KANBAN_PREVIEW_READY_MESSAGE,
} from "./bridge-messages.ts";
import { KANBAN_DATA_SOURCE_ID_PATTERN } from "./data-sources.ts";
import type { KanbanInjectedConfiguration } from "./values.ts";

/** A page that is left has saved when it has asked for nothing more for so long. */
const LAST_WORDS_MS = 50;

interface BridgeSettings {
  configuration: KanbanInjectedConfiguration;
  nonce: string;
  messages: Record<"ready" | "request" | "response" | "configuration" | "revision", string>;
  changeEvent: string;
  safeErrors: Record<string, string>;
  genericError: { code: string; message: string };
  maxPendingRequests: number;
  timeoutMs: number;
  lastWordsMs: number;
  sourceIdPattern: string;
}

interface PendingRequest {
  resolve(value: unknown): void;
  reject(error: Error): void;
  timer: ReturnType<typeof setTimeout>;
}

type RevisionListener = (change: { sourceId: string; revision: string }) => void;

/** Its source runs in the page before the page's own scripts, so it uses nothing from outside itself. */
function installKanbanBridge(
  settings: BridgeSettings,
  isJsonValue: (value: unknown) => boolean,
): void {
  const { nonce, messages } = settings;
  let configuration = settings.configuration;
  let sequence = 0;
  let isLeft = false;
  let lastWordsTimer: ReturnType<typeof setTimeout> | undefined;
  const pendingRequests = new Map<string, PendingRequest>();
  const waitingCalls: (() => void)[] = [];
  /** Why the last read of a key has failed. What a page stores then would replace what it has never seen. */
  const failedReads = new Map<string, Error>();
  const revisions = new Map<string, string>();
  const listeners = new Map<string, Set<RevisionListener>>();

  const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));
  const post = (message: object) => window.parent.postMessage({ ...message, nonce }, "*");
  const sayReady = (hasSaved = false) => post({ type: messages.ready, hasSaved });
  const isSourceId = (value: unknown): value is string =>
    typeof value === "string" && new RegExp(settings.sourceIdPattern).test(value);

  function createError(code: unknown): Error {
    const isKnown = typeof code === "string" && Object.hasOwn(settings.safeErrors, code);
    const { code: name, message } = isKnown
      ? { code, message: settings.safeErrors[code] }
      : settings.genericError;
    return Object.defineProperty(new Error(message), "code", { value: name, enumerable: true });
  }

  /** Whatever is more than the window takes at once waits here, for no page can know when there is room. */
  function request(operation: string, input: object): Promise<any> {
    // The page may change its record while the call waits.
    const message = { type: messages.request, operation, input: { ...input } };
    return new Promise((resolve, reject) => {
      waitingCalls.push(() => send(message, resolve, reject));
      sendWaiting();
    });
  }

  function sendWaiting(): void {
    while (pendingRequests.size < settings.maxPendingRequests && waitingCalls.length > 0) {
      waitingCalls.shift()!();
    }
  }

  function send(
    message: object,
    resolve: PendingRequest["resolve"],
    reject: PendingRequest["reject"],
  ): void {
    sequence += 1;
    const requestId = `${Date.now().toString(36)}-${sequence.toString(36)}`;
    // It stays pending until the window has given it up, too, and has room for another one.
    const timer = setTimeout(
      () => reject(createError("KANBAN_BRIDGE_TIMEOUT")),
      settings.timeoutMs,
    );
    pendingRequests.set(requestId, { resolve, reject, timer });
    try {
      post({ ...message, requestId });
    } catch {
      settle({ requestId, error: { code: "KANBAN_BRIDGE_INVALID_REQUEST" } });
    }
  }

  function settle({ requestId, ok, value, error }: Record<string, any>): void {
    const pending = pendingRequests.get(requestId);
    if (!pending) return;
    pendingRequests.delete(requestId);
    clearTimeout(pending.timer);
    if (ok === true) pending.resolve(value);
    else pending.reject(createError(error?.code));
    sendWaiting();
  }

  /**
   * Tells whoever takes the page away that it has saved. Only the page can know: on a busy machine its own scripts
   * hear late that it is left, and late what was answered.
   */
  function tellWhenSaved(): void {
    clearTimeout(lastWordsTimer);
    lastWordsTimer = setTimeout(() => {
      if (pendingRequests.size > 0) return;
      isLeft = false; // Where it stays after all, it may be left again.
      sayReady(true);
    }, settings.lastWordsMs);
  }

  async function getValue(key: string): Promise<unknown> {
    try {
      const value = await request("kv.getValue", { key });
      failedReads.delete(key);
      return value;
    } catch (failure) {
      failedReads.set(key, failure as Error);
      throw failure;
    }
  }

  async function setValue(key: string, value: unknown): Promise<void> {
    let stored: unknown;
    try {
      // Of what a library watches, the browser would send nothing.
      if (isJsonValue(value)) stored = copy(value);
    } catch {
      // What can't even be looked at can't be stored.
    }
    if (stored === undefined) throw createError("KANBAN_BRIDGE_INVALID_REQUEST");
    const failure = failedReads.get(key);
    if (failure) throw failure;
    await request("kv.setValue", { key, value: stored });
  }

  function subscribe(sourceId: string, listener: RevisionListener): () => void {
    if (!isSourceId(sourceId) || typeof listener !== "function") {
      throw createError("KANBAN_BRIDGE_INVALID_REQUEST");
    }
    const ofSource = listeners.get(sourceId) ?? new Set();
    listeners.set(sourceId, ofSource.add(listener));
    const revision = revisions.get(sourceId);
    if (revision !== undefined) {
      queueMicrotask(() => {
        if (ofSource.has(listener)) listener({ sourceId, revision });
      });
    }
    return () => {
      ofSource.delete(listener);
      if (ofSource.size === 0 && listeners.get(sourceId) === ofSource) listeners.delete(sourceId);
    };
  }

  function tellRevision({ sourceId, revision }: Record<string, unknown>): void {
    const isRevision =
      typeof revision === "string" && revision.length >= 1 && revision.length <= 512;
    if (!isSourceId(sourceId) || !isRevision || revisions.get(sourceId) === revision) return;
    revisions.set(sourceId, revision);
    for (const listener of listeners.get(sourceId) ?? []) {
      queueMicrotask(() => {
        try {
          listener({ sourceId, revision });
        } catch {
          // One listener's failure is no other's.
        }
      });
    }
  }

  const api = {
    getConfiguration: () => copy(configuration),
    getRuntimeLocale: () => request("runtime.getLocale", {}),
    kv: Object.freeze({ getValue, setValue }),
    dataSources: Object.freeze({
      kv: Object.freeze({
        getValue: (sourceId: string, key: string) =>
          request("dataSource.kv.getValue", { sourceId, key }),
        subscribe,
      }),
    }),
    knowledge: Object.freeze({
      listDocuments: (options = {}) => request("knowledge.listDocuments", options),
      getDocument: (documentId: string) => request("knowledge.getDocument", { documentId }),
      createDocument: (input: object) => request("knowledge.createDocument", input),
      editDocument: (documentId: string, input: object) =>
        request("knowledge.editDocument", { ...input, documentId }),
      deleteDocument: (documentId: string) => request("knowledge.deleteDocument", { documentId }),
      searchDocuments: (options: object) => request("knowledge.searchDocuments", options),
      readDocumentLines: (documentId: string, options: object) =>
        request("knowledge.readDocumentLines", { ...options, documentId }),
    }),
  };
  Object.defineProperty(window, "orvantaKanban", { value: Object.freeze(api), enumerable: true });

  window.addEventListener("message", ({ source, data }) => {
    if (source !== window.parent || data?.nonce !== nonce) return;
    switch (data.type) {
      case messages.configuration:
        configuration = data.configuration;
        window.dispatchEvent(
          new CustomEvent(settings.changeEvent, { detail: copy(configuration) }),
        );
        sayReady();
        break;
      case messages.revision:
        tellRevision(data);
        break;
      case messages.response:
        settle(data);
        // With what it has learned, the page may ask for more.
        if (isLeft) tellWhenSaved();
        break;
    }
  });
  // The browser would ask where to save the window as a file. Other keyboards have no Latin "s" in its place.
  window.addEventListener("keydown", (event) => {
    const isLetter = event.keyCode === 83 && !event.altKey;
    if (isLetter && (event.ctrlKey || event.metaKey)) event.preventDefault();
  });
  window.addEventListener("beforeunload", () => {
    isLeft = true;
    tellWhenSaved();
  });
  if (document.readyState === "loading") {
    document.addEventListener("DOMContentLoaded", () => sayReady(), { once: true });
  } else {
    sayReady();
  }
}

/** The script as an element, to stand before every other script of the page. */
export function createKanbanBridgeScript(
  configuration: KanbanInjectedConfiguration,
  nonce: string,
): string {
  const settings: BridgeSettings = {
    configuration,
    nonce,
    messages: {
      ready: KANBAN_PREVIEW_READY_MESSAGE,
      request: KANBAN_BRIDGE_REQUEST_MESSAGE,
      response: KANBAN_BRIDGE_RESPONSE_MESSAGE,
      configuration: KANBAN_CONFIGURATION_MESSAGE,
      revision: KANBAN_DATA_SOURCE_REVISION_MESSAGE,
    },
    changeEvent: KANBAN_CONFIGURATION_CHANGE_EVENT,
    safeErrors: KANBAN_BRIDGE_SAFE_ERRORS,
    genericError: KANBAN_BRIDGE_GENERIC_ERROR,
    maxPendingRequests: KANBAN_BRIDGE_MAX_PENDING_REQUESTS,
    timeoutMs: KANBAN_BRIDGE_REQUEST_TIMEOUT_MS,
    lastWordsMs: LAST_WORDS_MS,
    sourceIdPattern: KANBAN_DATA_SOURCE_ID_PATTERN.source,
  };
  // No text in it can end the element.
  const json = JSON.stringify(settings).replaceAll("<", "\\u003c");
  return `<script nonce="${nonce}">(${installKanbanBridge})(${json}, ${isKanbanJsonValue});</script>`;
}
