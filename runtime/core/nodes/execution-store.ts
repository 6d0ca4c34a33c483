/*
 * Keeps one current record and a bounded history for a node. An execution is begun, which replaces
 * the current record, and then completed, failed or cancelled; these three stamp the end, add a
 * closing log and put a copy into the history. The node base classes make these calls around the
 * work itself, so a subclass need not. What goes out to readers or into the history is copied
 * first, so later logging can't change it.
 */
import { isRecord } from "@orvanta/shared/json";
import { createWorkflowNodeMetadata } from "./metadata.ts";
import type {
  NodeExecutionErrorLog,
  NodeExecutionInfo,
  NodeExecutionLog,
  NodeExecutionStatus,
  SerializedNodeError,
  WorkflowNodeMetadata,
} from "./types.ts";

const DEFAULT_HISTORY_LIMIT = 50;

export interface NodeExecutionStoreOptions {
  name: string;
  /** The fixed name of the node's kind, under which its executions are reported. */
  standardName?: string;
  metadata?: Record<string, unknown>;
  /** How many finished executions the node remembers; 50 unless given. */
  historyLimit?: number;
}

/**
 * A node's names, its metadata and the record of its own executions.
 *
 * The record belongs to the node object, not to a run: a node that runs several times at once shares
 * one current record between them. Readers get copies.
 */
export class NodeExecutionStore {
  readonly name: string;
  readonly standardName: string;
  readonly metadata: WorkflowNodeMetadata;
  readonly historyLimit: number;
  /**
   * Stays in place after an execution ends, so status and logs of the latest one remain readable
   * until the next begins.
   */
  #current: NodeExecutionInfo;
  #history: NodeExecutionInfo[] = [];

  constructor(options: NodeExecutionStoreOptions) {
    this.name = options.name;
    this.standardName = options.standardName ?? options.name;
    this.metadata = createWorkflowNodeMetadata(options.metadata, {
      type: this.standardName,
      title: this.name,
    });
    this.historyLimit = options.historyLimit ?? DEFAULT_HISTORY_LIMIT;
    this.#current = this.#createRecord("idle");
  }

  get status(): NodeExecutionStatus {
    return this.#current.status;
  }

  get executionInfo(): NodeExecutionInfo {
    return copyExecutionInfo(this.#current);
  }

  getExecutionInfo(): NodeExecutionInfo {
    return this.executionInfo;
  }

  /** The finished executions, oldest first. */
  getExecutionHistory(): NodeExecutionInfo[] {
    return this.#history.map(copyExecutionInfo);
  }

  clearExecutionHistory(): void {
    this.#history = [];
  }

  /**
   * Starts from a fresh record, so logs of the previous execution do not carry over.
   */
  beginExecution(): void {
    this.#current = { ...this.#createRecord("running"), startedAt: new Date() };
  }

  /**
   * The order matters: the log needs the duration from `#finish`, and the history copy must be
   * taken after the log is added, or it would lack it.
   */
  completeExecution(message = `Node "${this.standardName}" executed successfully.`): void {
    const metadata = this.#finish("success");
    this.logSuccess(message, metadata);
    this.#remember();
  }

  failExecution(error: unknown, message = `Node "${this.standardName}" failed.`): void {
    const metadata = this.#finish("failed");
    // `logError` reads undefined as "no error given", so a thrown undefined is turned into the
    // text "undefined" first and still gets an error entry.
    this.logError(message, error ?? String(error), metadata);
    this.#remember();
  }

  cancelExecution(message = `Node "${this.standardName}" execution was cancelled.`): void {
    const metadata = this.#finish("cancelled");
    // Passes no error: a cancelled execution is listed among the error logs with a message alone.
    this.logError(message, undefined, metadata);
    this.#remember();
  }

  logSuccess(message: string, metadata?: Record<string, unknown>): void {
    this.#current.successLogs.push(createLog(message, metadata));
  }

  logError(message: string, error?: unknown, metadata?: Record<string, unknown>): void {
    const log = createLog(message, metadata);
    this.#current.errorLogs.push(
      error === undefined ? log : { ...log, error: serializeError(error) },
    );
  }

  #createRecord(status: NodeExecutionStatus): NodeExecutionInfo {
    return { name: this.standardName, status, successLogs: [], errorLogs: [] };
  }

  /**
   * Without a preceding `beginExecution` there is no start, and the duration is left out instead
   * of being reported as 0.
   */
  #finish(status: NodeExecutionStatus): { durationMs?: number } {
    const endedAt = new Date();
    const { startedAt } = this.#current;
    // Clamped because the system clock can be set back during a run. A start at 1000 ms and an end
    // at 1250 ms give 250; an end at 900 ms gives 0.
    const duration = startedAt && {
      durationMs: Math.max(0, endedAt.getTime() - startedAt.getTime()),
    };
    this.#current = { ...this.#current, status, endedAt, ...duration };
    return { ...duration };
  }

  #remember(): void {
    // Also needed for the trimming below: `slice(-0)` returns the whole array, so a limit of 0
    // would otherwise keep everything.
    if (this.historyLimit <= 0) return;
    this.#history.push(copyExecutionInfo(this.#current));
    if (this.#history.length > this.historyLimit) {
      // Drops from the front, where the oldest are: with a limit of 50, the 51st entry pushes out
      // the first.
      this.#history = this.#history.slice(-this.historyLimit);
    }
  }
}

/**
 * Turns whatever was thrown into plain data with a message. The stack is kept for real `Error`
 * instances; another object gives its name and message if they are strings, and a primitive
 * becomes its text.
 */
export function serializeError(value: unknown): SerializedNodeError {
  if (value instanceof Error) {
    return { name: value.name, message: value.message, stack: value.stack };
  }
  if (!isRecord(value)) return { message: String(value) };
  const message = typeof value.message === "string" ? value.message : "Unknown object error.";
  return typeof value.name === "string" ? { name: value.name, message } : { message };
}

function createLog(message: string, metadata?: Record<string, unknown>): NodeExecutionLog {
  return { message, timestamp: new Date(), ...(metadata && { metadata }) };
}

function copyExecutionInfo(info: NodeExecutionInfo): NodeExecutionInfo {
  return {
    ...info,
    ...(info.startedAt && { startedAt: new Date(info.startedAt) }),
    ...(info.endedAt && { endedAt: new Date(info.endedAt) }),
    successLogs: info.successLogs.map(copyLog),
    errorLogs: info.errorLogs.map(copyLog),
  };
}

/**
 * Metadata and error are copied one level deep, so objects nested inside metadata are still shared
 * with the node's record.
 */
function copyLog<Log extends NodeExecutionErrorLog>(log: Log): Log {
  return {
    ...log,
    timestamp: new Date(log.timestamp),
    ...(log.metadata && { metadata: { ...log.metadata } }),
    ...(log.error && { error: { ...log.error } }),
  };
}
