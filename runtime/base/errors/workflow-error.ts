import { definedFields } from "@orvanta/shared/json";
import { formatWorkflowErrorCause, readMessage, sanitizeErrorCause } from "./error-cause.ts";
import type {
  WorkflowErrorCause,
  WorkflowErrorType,
  WorkflowFailure,
  WorkflowSerializedError,
} from "./types.ts";

export interface WorkflowErrorOptions {
  type: WorkflowErrorType;
  message: string;
  nodeName?: string;
  metadata?: Record<string, unknown>;
  cause?: unknown;
}

/**
 * The one kind of error that the runtime raises. Its `type` decides the result code of the run.
 *
 * The cause is kept only in its sanitised form, because errors end up in reports and events.
 */
export class WorkflowError extends Error {
  override readonly name = "WorkflowError";
  readonly type: WorkflowErrorType;
  readonly nodeName?: string;
  readonly metadata?: Record<string, unknown>;
  readonly safeCause?: WorkflowErrorCause;

  constructor(options: WorkflowErrorOptions) {
    super(options.message);
    this.type = options.type;
    this.nodeName = options.nodeName;
    this.metadata = options.metadata;
    this.safeCause = sanitizeErrorCause(options.cause);
    origins.set(this, readErrorOrigin(options.cause));
  }
}

/** What was thrown first. It stays in the process: only a `safeCause` may leave it. */
const origins = new WeakMap<WorkflowError, unknown>();

/** The error that the failure began with; its stack tells the place in the code. */
export function readErrorOrigin(error: unknown): unknown {
  return (error instanceof WorkflowError && origins.get(error)) || error;
}

/**
 * A `WorkflowError` for any thrown value. The message of a foreign error moves into the cause, from
 * where `readWorkflowErrorMessage` brings it back to the user.
 */
export function toWorkflowError(error: unknown, fallback: WorkflowErrorOptions): WorkflowError {
  if (error instanceof WorkflowError) return enrichWorkflowError(error, fallback);
  return new WorkflowError({ ...fallback, cause: fallback.cause ?? error });
}

/** Completes an error with the context in which it passed; what the error itself says wins. */
export function enrichWorkflowError(
  error: WorkflowError,
  fallback: Partial<WorkflowErrorOptions>,
): WorkflowError {
  const hasNews = Object.keys(fallback.metadata ?? {}).length > 0;
  if (error.nodeName !== undefined && !hasNews) return error;
  const enriched = new WorkflowError({
    type: error.type,
    message: error.message,
    nodeName: error.nodeName ?? fallback.nodeName,
    metadata: { ...fallback.metadata, ...error.metadata },
    cause: fallback.cause ?? error.safeCause,
  });
  origins.set(enriched, readErrorOrigin(error));
  return enriched;
}

/** The message that may be shown for any thrown value. */
export function readPublicErrorMessage(value: unknown): string | undefined {
  if (value === undefined || value === null) return undefined;
  const message = typeof value === "object" ? readMessage(value) : String(value);
  return message?.trim() || undefined;
}

export function serializeWorkflowError(error: unknown): WorkflowSerializedError {
  const { type, message, nodeName, metadata, safeCause } =
    error instanceof WorkflowError
      ? error
      : new WorkflowError({
          type: "workflow_execution",
          message: readPublicErrorMessage(error) ?? "Unexpected workflow error.",
          cause: error,
        });
  return definedFields({ type, message, nodeName, metadata, cause: safeCause });
}

export function createWorkflowFailure(error: unknown): WorkflowFailure {
  return { ok: false, error: serializeWorkflowError(error) };
}

/** What a user reads about a failure: the innermost cause, else the error's own message. */
export function readWorkflowErrorMessage(error: WorkflowSerializedError): string {
  return formatWorkflowErrorCause(error.cause) || error.message;
}

/** What was said around the innermost cause, the next one first; often an author's own words. */
export function readOuterErrorMessages({ message, cause }: WorkflowSerializedError): string[] {
  const messages = [message];
  for (let link = cause; link; link = link.cause) messages.unshift(link.message);
  const said = new Set(messages.map((text) => text.trim()).filter((text) => text !== ""));
  return [...said].slice(1);
}

const RESULT_CODES = new Map<string, number>([
  ["user_input_required", 202],
  ["input_validation", 400],
  ["tool_permission_denied", 403],
  ["execution_aborted", 499],
  ["stream_interrupted", 499],
  ["provider_call", 502],
]);

/** The `errCode` of a run that failed with an error of this type. */
export function mapErrorTypeToCode(type: string): number {
  return RESULT_CODES.get(type) ?? 500;
}
