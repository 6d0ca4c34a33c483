import { definedFields } from "@orvanta/shared/json";
import {
  readBooleanProperty,
  readNumberProperty,
  readStringProperty,
  readUnknownProperty,
} from "./read-property.ts";
import type { WorkflowErrorCause, WorkflowValidationIssue } from "./types.ts";

/**
 * Reduces a thrown value and its chain of causes to what may leave a run: messages and a few known
 * fields, never stacks or other properties of the caught objects.
 */
export function sanitizeErrorCause(value: unknown): WorkflowErrorCause | undefined {
  return sanitizeLink(value, new Set());
}

/** `seen` ends a chain that leads back to one of its own links. */
function sanitizeLink(value: unknown, seen: Set<unknown>): WorkflowErrorCause | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value !== "object") return { message: String(value) };
  if (seen.has(value)) return undefined;
  seen.add(value);

  const cause = sanitizeLink(readUnknownProperty(value, "cause"), seen);
  const message = readMessage(value, seen);
  if (message !== undefined && !("stack" in value)) {
    const { name, statusCode, url, isRetryable, validation } = value as WorkflowErrorCause;
    return definedFields({ name, message, statusCode, url, isRetryable, validation, cause });
  }
  return definedFields({
    name: readStringProperty(value, "name"),
    message: message ?? "Unknown object error.",
    statusCode: readNumberProperty(value, "statusCode"),
    url: readStringProperty(value, "url"),
    isRetryable: readBooleanProperty(value, "isRetryable"),
    validation: extractValidation(value),
    cause,
  });
}

/** One error can stand for several: a host that has two addresses refuses a connection twice. */
export function readMessage(value: unknown, seen = new Set([value])): string | undefined {
  const message = readStringProperty(value, "message");
  if (!(value instanceof AggregateError)) return message;
  const reasons = value.errors.map((error) => formatWorkflowErrorCause(sanitizeLink(error, seen)));
  const reason = [...new Set(reasons)].filter(Boolean).join("; ");
  return [message, reason].filter(Boolean).join(": ");
}

/** The issues that a validation library left in the cause of an error, or one link further. */
export function extractValidation(value: unknown): WorkflowValidationIssue[] | undefined {
  const cause = readUnknownProperty(value, "cause");
  const issues = readIssues(cause) ?? readIssues(readUnknownProperty(cause, "cause"));
  return issues?.flatMap((issue) => {
    const message = readStringProperty(issue, "message");
    if (message === undefined) return [];
    const path = readUnknownProperty(issue, "path");
    return [{ path: Array.isArray(path) ? path.map(String).join(".") : "", message }];
  });
}

function readIssues(value: unknown): unknown[] | undefined {
  for (const key of ["issues", "errors"]) {
    const list = readUnknownProperty(value, key);
    if (Array.isArray(list)) return list;
  }
  return undefined;
}

/** The innermost message, followed by the status and address of every link that has them. */
export function formatWorkflowErrorCause(
  cause: WorkflowErrorCause | undefined,
): string | undefined {
  const links = new Set<WorkflowErrorCause>();
  for (let link = cause; link && !links.has(link); link = link.cause) links.add(link);

  let text: string | undefined;
  for (const link of [...links].reverse()) {
    text ??= link.message?.trim() || undefined;
    const details = [];
    if (link.statusCode !== undefined) details.push(`status ${link.statusCode}`);
    if (link.url) details.push(link.url);
    if (text !== undefined && details.length > 0) text += ` (${details.join(", ")})`;
  }
  return text;
}
