/*
 * Decides which sections a node of the diagram shows, and in which order. Both exported functions
 * look up the node's definition and take its options from there; for a call, a decision or a loop,
 * the arguments of the call can stand in for them. The properties are read from the options,
 * described without secrets and turned into sections, and a property that is missing leaves no
 * section. What concerns the provider comes last.
 */
import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowStructureNodeItem } from "orvanta";
import {
  readDiagramProviderLabel,
  readStructureObjectProperty,
  type StructureValue,
} from "../texts/index.ts";
import { readDefinition, type DiagramDefinitions } from "./definitions.ts";
import { describeStructureSourceOrValue, describeStructureValue } from "./describe.ts";
import {
  createProviderCallStaticDetails,
  createProviderReferenceStaticDetails,
} from "./provider.ts";
import type { DiagramStaticDetail } from "./types.ts";

/** The sections of a call, a decision or a loop. */
export function createDiagramExecutionStaticDetails(
  definitions: DiagramDefinitions,
  item: WorkflowStructureNodeItem,
): DiagramStaticDetail[] {
  const definition = readDefinition(definitions, item);
  const standardName = item.standardName ?? definition?.standardName;
  // A loop such as `runWhile(0, context, { ... })` has its options in the third argument. For
  // `runNode(thinking, input, context)` that would be the context, so the options of the
  // definition must come first.
  const options: StructureValue = definition?.options ?? item.arguments[2]?.value;
  if (!options) return [];
  // Only one of the two provider functions may be used: the first already ends with the sections
  // of the second, which would otherwise appear twice.
  return [
    ...(standardName === "llm" || standardName === "llm-stream"
      ? createLlmStaticDetails(options)
      : []),
    ...(standardName === "run-for" || standardName === "run-while"
      ? createLoopStaticDetails(options, standardName)
      : []),
    ...(readDiagramProviderLabel(definition)
      ? createProviderReferenceStaticDetails(definitions, options, definition)
      : createProviderCallStaticDetails(definitions, definition)),
  ];
}

export function createDiagramProviderStaticDetails(
  definitions: DiagramDefinitions,
  item: WorkflowStructureNodeItem,
): DiagramStaticDetail[] {
  // There is no fallback to the arguments of the call here. If the options name no provider, what
  // is left are the sections of the binding call.
  const definition = readDefinition(definitions, item);
  return createProviderReferenceStaticDetails(definitions, definition?.options, definition);
}

function createLlmStaticDetails(options: StructureValue): DiagramStaticDetail[] {
  const system = readStructureObjectProperty(options, "system");
  const prompt = readStructureObjectProperty(options, "prompt");
  const mapInput = readStructureObjectProperty(options, "mapInput");
  const settings = readStructureObjectProperty(options, "settings");
  // The source of `mapInput` is open only if there is neither a system text nor a prompt, because
  // it is then what shows how the input for the model is made.
  return [
    ...section(i18n.t("systemPrompt"), describeStructureValue(system), true),
    ...section(i18n.t("promptLabel"), describeStructureValue(prompt), true),
    ...section(
      i18n.t("mapInputPromptSource"),
      describeStructureSourceOrValue(mapInput),
      !system && !prompt,
    ),
    ...section("settings", describeStructureValue(settings)),
  ];
}

function createLoopStaticDetails(
  options: StructureValue,
  standardName: "run-for" | "run-while",
): DiagramStaticDetail[] {
  // Both the property to read and the title of its section, so it has to match the name in the
  // workflow's source and is not translated.
  const title = standardName === "run-for" ? "items" : "condition";
  const source = readStructureObjectProperty(options, title);
  const run = readStructureObjectProperty(options, "run");
  const max = readStructureObjectProperty(options, "maxIterations");
  // The body starts open only if the items or the condition are missing.
  return [
    ...section(title, describeStructureSourceOrValue(source), true),
    ...section(i18n.t("loopBody"), describeStructureSourceOrValue(run), !source),
    ...section("maxIterations", describeStructureValue(max)),
  ];
}

/**
 * Gives a list of one or none, for callers to spread. Only undefined is left out: a
 * `maxIterations` of 0 still gets its section. `defaultOpen` is set only when true, since
 * spreading false adds no key.
 */
function section(title: string, value: unknown, defaultOpen = false): DiagramStaticDetail[] {
  return value === undefined ? [] : [{ title, value, ...(defaultOpen && { defaultOpen }) }];
}
