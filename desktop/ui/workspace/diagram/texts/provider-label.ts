/** How the diagram calls the model provider of a node; a node with such a label has a provider node above it. */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowStructureNodeDefinition, WorkflowStructureValue } from "orvanta";
import { redactSecretSource } from "./secrets.ts";
import {
  readStructureObjectProperty,
  resolveStructureValue,
  type StructureValue,
} from "./structure-values.ts";
import { readLiteralText, trimDiagramText } from "./summaries.ts";

/** What the functions of a node call when they use a model of their own accord. */
const MODEL_CALLS = ["getLLMProvider(", ".chat(", ".stream("];

export function readDiagramProviderLabel(
  definition: WorkflowStructureNodeDefinition | undefined,
): string | undefined {
  const options: WorkflowStructureValue | undefined = definition?.options;
  if (options?.kind !== "object") return undefined;
  const label = readProviderValueLabel(readStructureObjectProperty(options, "provider"));
  if (label) return label;
  const usesModel = Object.values(options.value).some(
    (value) => value.kind === "function" && MODEL_CALLS.some((call) => value.source.includes(call)),
  );
  return usesModel ? i18n.t("llmProvider") : undefined;
}

function readProviderValueLabel(value: StructureValue): string | undefined {
  const resolved = resolveStructureValue(value);
  switch (resolved?.kind) {
    case undefined:
      return undefined;
    case "variable":
      return resolved.name;
    case "expression":
      return trimDiagramText(resolved.source, 38);
    case "literal":
      return redactSecretSource(readLiteralText(value, resolved.value));
    case "object": {
      const id = readStructureObjectProperty(resolved, "id");
      const literal = resolveStructureValue(id);
      if (literal?.kind === "literal")
        return redactSecretSource(readLiteralText(id, literal.value));
    }
  }
  return i18n.t("llmProvider");
}
