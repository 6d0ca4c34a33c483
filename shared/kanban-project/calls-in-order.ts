import type { KanbanBridgeCall } from "./bridge-calls.ts";
import { KANBAN_BRIDGE_REQUEST_TIMEOUT_MS } from "./bridge-messages.ts";

interface Change {
  /** The newest of those that it stands for. */
  call: KanbanBridgeCall;
  hasBegun: boolean;
  answer: Promise<unknown>;
  /** Settles with the answer, or when the page has given it up. */
  end: Promise<void>;
}

/**
 * Carries out what the pages of boards ask for. What is asked of a value or document waits for the last change of
 * it, so that of two changes the later one stays. Everything else goes side by side.
 */
export class KanbanCallsInOrder {
  readonly #carryOut: (call: KanbanBridgeCall, projectId: string) => Promise<unknown>;
  readonly #lastChanges = new Map<string, Change>();
  readonly #waiting = new Set<() => void>();

  constructor(carryOut: (call: KanbanBridgeCall, projectId: string) => Promise<unknown>) {
    this.#carryOut = carryOut;
  }

  async carryOut(call: KanbanBridgeCall, projectId: string): Promise<unknown> {
    const subject = readSubject(call);
    if (subject === undefined) return this.#carryOut(call, projectId);
    const place = `${projectId} ${subject}`;
    const last = this.#lastChanges.get(place);
    if (!isChange(call)) {
      if (last) await this.#waitFor(last);
      return this.#carryOut(call, projectId);
    }
    // Where the line is slow, whoever types would wait for every letter.
    if (last && !last.hasBegun && replaces(call, last.call)) {
      last.call = call;
      last.end = untilEnd(last.answer);
      return last.answer;
    }

    const change = { call, hasBegun: false } as Change;
    const begin = () => {
      change.hasBegun = true;
      return this.#carryOut(change.call, projectId);
    };
    change.answer = last ? this.#waitFor(last).then(begin) : begin();
    change.end = untilEnd(change.answer);
    this.#lastChanges.set(place, change);
    try {
      return await change.answer;
    } finally {
      if (this.#lastChanges.get(place) === change) this.#lastChanges.delete(place);
    }
  }

  /** Lets everything go that waits, for nobody will be here to do it later. */
  hurry(): void {
    for (const go of this.#waiting) go();
  }

  async #waitFor(change: Change): Promise<void> {
    const turn = Promise.withResolvers<void>();
    this.#waiting.add(turn.resolve);
    void change.end.then(turn.resolve);
    await turn.promise;
    this.#waiting.delete(turn.resolve);
  }
}

/** What a call reads or changes, where it is a single value or document. */
function readSubject({ operation, input }: KanbanBridgeCall): string | undefined {
  const { key, documentId, id = documentId } = input as Record<string, unknown>;
  if (operation.startsWith("kv.")) return `value ${key}`;
  return id === undefined ? undefined : `document ${id}`;
}

function isChange({ operation }: KanbanBridgeCall): boolean {
  return /^kv\.set|^knowledge\.(create|edit|delete)/.test(operation);
}

/** Whether nothing would be left of the earlier change after the later one. */
function replaces(later: KanbanBridgeCall, earlier: KanbanBridgeCall): boolean {
  const input = later.input as Record<string, unknown>;
  return (
    later.operation === earlier.operation &&
    // Of two documents with the same id, the later one is refused.
    later.operation !== "knowledge.createDocument" &&
    Object.keys(earlier.input).every((name) => input[name] !== undefined)
  );
}

async function untilEnd(answer: Promise<unknown>): Promise<void> {
  const timeout = Promise.withResolvers<void>();
  const timer = setTimeout(timeout.resolve, KANBAN_BRIDGE_REQUEST_TIMEOUT_MS);
  try {
    await Promise.race([answer, timeout.promise]);
  } catch {
    // Whoever has asked hears of it.
  } finally {
    clearTimeout(timer);
  }
}
