/**
 * What the page of a board may ask for. It is written by somebody else, so every call is checked where it
 * leaves the page's frame, and once more by whoever carries it out.
 */
import { isRecord } from "@orvanta/shared/json";

/** Each operation comes with the input that its fields below tell. */
export type KanbanBridgeCall = {
  [Operation in KanbanBridgeOperation]: {
    requestId: string;
    operation: Operation;
    input: KanbanBridgeInput<(typeof INPUT_FIELDS)[Operation]>;
  };
}[KanbanBridgeOperation];

type KanbanBridgeInput<Fields extends Record<string, Check>> = {
  [Name in keyof Fields]: ReturnType<Fields[Name]>;
};

/** Gives the value back as what it is, or fails. */
type Check<Value = unknown> = (value: unknown, field: string) => Value;

// The knowledge store has the same limits for everybody.
const MAX_KNOWLEDGE_DOCUMENT_PAGE_SIZE = 100;
const MAX_KNOWLEDGE_SEARCH_PAGE_SIZE = 1000;
const MAX_KNOWLEDGE_CONTEXT_LINES = 50;
const MAX_KNOWLEDGE_LINE_RANGE = 1000;

const text: Check<string> = (value, field) => {
  if (typeof value !== "string") throw new Error(`Kanban ${field} must be a string.`);
  return value;
};

const filledText: Check<string> = (value, field) => {
  if (typeof value !== "string" || value.trim() === "") {
    throw new Error(`Kanban ${field} must be a non-empty string.`);
  }
  return value;
};

const lineNumber: Check<number> = (value, field) => {
  if (!Number.isInteger(value) || (value as number) < 1) {
    throw new Error(`Kanban ${field} must be a positive integer.`);
  }
  return value as number;
};

const jsonValue: Check = (value) => {
  if (!isKanbanJsonValue(value)) {
    throw new Error("Kanban bridge KV value must be JSON-serializable and cannot be undefined.");
  }
  return value;
};

// The notes on side effects let the bundler drop the table below where nobody checks calls: every run of a
// workflow loads this room for what else is in it.
/* @__NO_SIDE_EFFECTS__ */
const integer =
  (minimum: number, maximum: number): Check<number> =>
  (value, field) => {
    const isFitting =
      Number.isInteger(value) && (value as number) >= minimum && (value as number) <= maximum;
    if (!isFitting) {
      throw new Error(`Kanban ${field} must be an integer from ${minimum} to ${maximum}.`);
    }
    return value as number;
  };

/** Null is a value like any other, and has to pass. */
/* @__NO_SIDE_EFFECTS__ */
const optional =
  <Value>(check: Check<Value>): Check<Value | undefined> =>
  (value, field) =>
    value === undefined ? undefined : check(value, field);

/** Every operation with the fields of its input; there are no others. */
const INPUT_FIELDS = {
  "runtime.getLocale": {},
  "kv.getValue": { key: filledText },
  "kv.setValue": { key: filledText, value: jsonValue },
  "dataSource.kv.getValue": { sourceId: filledText, key: filledText },
  "knowledge.listDocuments": {
    pageSize: optional(integer(1, MAX_KNOWLEDGE_DOCUMENT_PAGE_SIZE)),
    cursor: optional(filledText),
  },
  "knowledge.getDocument": { documentId: filledText },
  "knowledge.createDocument": { id: optional(filledText), title: filledText, markdown: text },
  "knowledge.editDocument": {
    documentId: filledText,
    title: optional(text),
    markdown: optional(text),
  },
  "knowledge.deleteDocument": { documentId: filledText },
  "knowledge.searchDocuments": {
    query: filledText,
    documentId: optional(filledText),
    beforeLines: optional(integer(0, MAX_KNOWLEDGE_CONTEXT_LINES)),
    afterLines: optional(integer(0, MAX_KNOWLEDGE_CONTEXT_LINES)),
    maxMatches: optional(integer(1, MAX_KNOWLEDGE_SEARCH_PAGE_SIZE)),
    pageSize: optional(integer(1, MAX_KNOWLEDGE_SEARCH_PAGE_SIZE)),
    cursor: optional(filledText),
  },
  "knowledge.readDocumentLines": {
    documentId: filledText,
    startLine: lineNumber,
    endLine: lineNumber,
  },
} satisfies Record<string, Record<string, Check>>;

type KanbanBridgeOperation = keyof typeof INPUT_FIELDS;

function isKanbanBridgeOperation(value: unknown): value is KanbanBridgeOperation {
  return typeof value === "string" && Object.hasOwn(INPUT_FIELDS, value);
}

/** Fails on anything that is not exactly a call. The messages are for developers; no board sees them. */
export function parseKanbanBridgeCall(value: unknown): KanbanBridgeCall {
  if (!isRecord(value)) throw new Error("Kanban bridge request must be an object.");
  const { requestId, operation, input, ...others } = value;
  if (Object.keys(others).length > 0) {
    throw new Error("Kanban bridge request contains unsupported fields.");
  }
  filledText(requestId, "bridge.requestId");
  if (!isKanbanBridgeOperation(operation)) {
    throw new Error(`Unsupported Kanban bridge operation "${String(operation)}".`);
  }
  if (!isRecord(input)) throw new Error("Kanban bridge input must be an object.");
  validateKanbanBridgeInput(operation, input);
  return { requestId: (requestId as string).trim(), operation, input } as KanbanBridgeCall;
}

function validateKanbanBridgeInput(
  operation: KanbanBridgeOperation,
  input: Record<string, unknown>,
): void {
  const fields: Record<string, Check> = INPUT_FIELDS[operation];
  if (Object.keys(input).some((name) => !Object.hasOwn(fields, name))) {
    throw new Error(`Kanban bridge ${operation} input contains unsupported fields.`);
  }
  for (const [name, check] of Object.entries(fields)) check(input[name], `bridge.input.${name}`);

  const { title, markdown, startLine, endLine } = input;
  if (operation === "knowledge.editDocument" && title === undefined && markdown === undefined) {
    throw new Error("Kanban bridge knowledge edit requires title or markdown.");
  }
  if (operation === "knowledge.readDocumentLines") {
    const lineCount = (endLine as number) - (startLine as number) + 1;
    if (lineCount < 1 || lineCount > MAX_KNOWLEDGE_LINE_RANGE) {
      throw new Error("Kanban bridge knowledge line range is invalid or too large.");
    }
  }
}

/**
 * Nothing that holds itself; the same object may stand in two places. A member may be undefined, as one that
 * nobody has filled in is, or NaN, as an empty number field is: JSON makes it null. A list without gaps: there may
 * be more of them than anybody can count.
 */
export function isKanbanJsonValue(value: unknown, path = new Set<unknown>()): boolean {
  if (typeof value === "number") return Number.isFinite(value) || path.size > 0;
  if (value === null || typeof value === "string" || typeof value === "boolean") return true;
  if (typeof value !== "object" || path.has(value)) return false;
  const isPlain = Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype;
  if (!isPlain) return false;
  const members = Object.values(value);
  if (Array.isArray(value) && members.length < value.length) return false;
  path.add(value);
  const isJson = members.every((member) => member === undefined || isKanbanJsonValue(member, path));
  path.delete(value);
  return isJson;
}
