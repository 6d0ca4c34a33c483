/** What stands in a workflow's source, in one short line without its secrets. */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowStructureReference, WorkflowStructureValue } from "orvanta";
import { isProviderSecretField, maskSecretValue, redactSecretSource } from "./secrets.ts";
import {
  readStructureObjectProperty,
  resolveStructureValue,
  type StructureValue,
} from "./structure-values.ts";

/** Secrets go first: one that is cut would no longer be known. */
export function trimDiagramText(text: string, length: number): string {
  const safe = redactSecretSource(text);
  return safe.length <= length ? safe : `${safe.slice(0, length - 1)}...`;
}

/** In one line; a plain list of parameters loses its parentheses. */
export function summarizeFunctionSource(source: string, length: number): string {
  const line = source
    .replace(/\s+/g, " ")
    .replace(/^ ?(?:\(([^()=]+)\)|([\w$]+)) ?=> ?/, (_start, list?: string, name?: string) => {
      return `${(list ?? name ?? "").trim()} => `;
    });
  return trimDiagramText(line.trim(), length);
}

export function summarizeStructureValue(value: StructureValue, length: number): string | undefined {
  const resolved = resolveStructureValue(value);
  switch (resolved?.kind) {
    case "literal":
      return trimDiagramText(readLiteralText(value, resolved.value), length);
    case "expression":
      return trimDiagramText(resolved.source, length);
    case "function":
      return summarizeFunctionSource(resolved.source, length);
    case "variable":
      return trimDiagramText(resolved.name, length);
    case "array":
      return i18n.t("structureItemsCount", { count: resolved.value.length });
    case "object":
      return summarizeObject(resolved, length);
    default:
      return undefined;
  }
}

/** The text of a literal, masked where a constant with the name of a secret holds it. */
export function readLiteralText(value: StructureValue, literal: unknown): string {
  const isSecret = value?.kind === "variable" && isProviderSecretField(value.name);
  return isSecret ? maskSecretValue(literal) : String(literal);
}

function summarizeObject(
  object: Extract<WorkflowStructureValue, { kind: "object" }>,
  length: number,
): string {
  const system = summarizeStructureValue(readStructureObjectProperty(object, "system"), length);
  if (system) return i18n.t("systemPrefix", { value: system });
  const prompt = summarizeStructureValue(readStructureObjectProperty(object, "prompt"), length);
  if (prompt) return i18n.t("promptPrefix", { value: prompt });
  const names = Object.keys(object.value).filter((name) => !name.startsWith("..."));
  if (names.length === 0) return i18n.t("objectLiteral");
  return names.slice(0, 3).join(", ") + (names.length > 3 ? "..." : "");
}

export function summarizeNodeOption(options: StructureValue, key: string): string | undefined {
  return summarizeStructureValue(readStructureObjectProperty(options, key), 58);
}

export function summarizeDiagramReference(reference: WorkflowStructureReference): string {
  switch (reference.kind) {
    case "workflow-input":
    case "variable":
      return reference.name;
    case "node-output":
      return `${reference.nodeId}.${reference.variable}`;
    case "node":
      return reference.standardName ?? reference.nodeId;
    case "workflow-output":
      return i18n.t("workflowOutputRef");
    case "value":
      return summarizeStructureValue(reference.value, 34) || i18n.t("valueRef");
    case "expression":
      return trimDiagramText(reference.source, 34);
    default:
      return i18n.t("inputRef");
  }
}
