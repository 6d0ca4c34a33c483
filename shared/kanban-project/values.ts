/** Values of a board's parameters: texts where they are stored and edited, typed where the page reads them. */
import { isRecord, tryParseJson, readRawString } from "@orvanta/shared/json";
import { isMultiParam } from "@orvanta/shared/workflow-params";
import type { KanbanParam } from "./manifest.ts";

/** By parameter name. Lists and file references are JSON texts. */
export type KanbanValues = Record<string, string>;

/** The configuration that a board page receives; id and name are empty when the board has none. */
export interface KanbanInjectedConfiguration {
  id: string;
  name: string;
  params: Record<string, KanbanInjectedValue>;
}

type KanbanInjectedValue = string | number | boolean | null | string[] | KanbanPageFile[];

/** A file reference without the address and the path that a page must not learn. */
interface KanbanPageFile {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  kind: "image" | "file";
  storage: "local" | "server";
  workflowId?: string;
  conversationId?: string;
  createdAt?: string;
}

export function createDefaultKanbanValues(params: readonly KanbanParam[]): KanbanValues {
  return sanitizeKanbanValues(params, {});
}

/** Exactly the declared parameters, with the default where no text is stored. */
export function sanitizeKanbanValues(
  params: readonly KanbanParam[],
  values: Readonly<Record<string, unknown>>,
): KanbanValues {
  return Object.fromEntries(
    params.map(({ name, defaultValue = "" }) => {
      const stored = values[name];
      return [name, typeof stored === "string" ? stored : defaultValue];
    }),
  );
}

export function areKanbanValuesEqual(left: KanbanValues, right: KanbanValues): boolean {
  const names = Object.keys(left);
  return (
    names.length === Object.keys(right).length &&
    names.every((name) => Object.hasOwn(right, name) && left[name] === right[name])
  );
}

export function createInjectedKanbanParams(
  params: readonly KanbanParam[],
  values: Readonly<Record<string, unknown>>,
): KanbanInjectedConfiguration["params"] {
  const texts = sanitizeKanbanValues(params, values);
  return Object.fromEntries(
    params.map((param) => [param.name, parseInjectedValue(param, texts[param.name]!)]),
  );
}

function parseInjectedValue(param: KanbanParam, text: string): KanbanInjectedValue {
  if (param.type === "file") {
    return [tryParseJson(text)].flat().flatMap((file) => sanitizeInjectedFileReference(file) ?? []);
  }
  if (isMultiParam(param)) return parseInjectedTexts(text);
  if (param.type === "number") {
    const number = text.trim() === "" ? NaN : Number(text);
    return Number.isFinite(number) ? number : null;
  }
  return param.type === "boolean" ? text === "true" : text;
}

/** A board's page relies on texts: what is no list, or no text in it, is left out and not converted. */
function parseInjectedTexts(text: string): string[] {
  const list = tryParseJson(text);
  return Array.isArray(list) ? list.filter((item) => typeof item === "string") : [];
}

function sanitizeInjectedFileReference(value: unknown): KanbanPageFile | undefined {
  if (!isRecord(value)) return undefined;
  const { id, name, size, storage } = value;
  if (typeof id !== "string" || id.trim() === "") return undefined;
  if (storage !== "local" && storage !== "server") return undefined;

  const mimeType = readRawString(value.mimeType) ?? "application/octet-stream";
  const file: KanbanPageFile = {
    id,
    name: readRawString(name) ?? id,
    mimeType,
    size: typeof size === "number" && Number.isFinite(size) ? Math.max(0, size) : 0,
    kind: value.kind === "image" || mimeType.startsWith("image/") ? "image" : "file",
    storage,
  };
  for (const field of ["workflowId", "conversationId", "createdAt"] as const) {
    const text = readRawString(value[field]);
    if (text !== undefined) file[field] = text;
  }
  return file;
}
