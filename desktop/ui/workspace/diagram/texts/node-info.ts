/** The rows of a node, each a word and what it is here. The box shows the first two, its tooltip all. */
import { i18n, type MessageKey } from "@orvanta/shared/i18n";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureLoopItem,
  WorkflowStructureNodeDefinition,
  WorkflowStructureNodeItem,
} from "orvanta";
import { getRunStatusTone } from "../../../model/runs/index.ts";
import type { DiagramBranch } from "./labels.ts";
import { readDiagramProviderLabel } from "./provider-label.ts";
import {
  readStructureArrayLength,
  readStructureObjectProperty,
  type StructureValue,
} from "./structure-values.ts";
import {
  summarizeDiagramReference,
  summarizeNodeOption,
  summarizeStructureValue,
  trimDiagramText,
} from "./summaries.ts";

export interface DiagramNodeInfo {
  label: string;
  value: string;
  tone?: "accent" | "success" | "warning" | "danger" | "muted";
}

type Tone = DiagramNodeInfo["tone"];

/** The row, or none where there is nothing to tell. */
function row(
  key: MessageKey<"common"> & `${string}Label`,
  value: string | number | undefined,
  tone?: Tone,
): DiagramNodeInfo[] {
  // Only missing and empty values drop the row. A 0 is kept, so a result without items still says
  // so. The empty array lets callers spread each row without asking.
  if (value === undefined || value === "") return [];
  return [{ label: i18n.t(key), value: String(value), ...(tone && { tone }) }];
}

/**
 * Hands on undefined and the empty string as they are, and `row` then leaves the row out.
 */
function cut(text: string | undefined, length = 42): string | undefined {
  return text && trimDiagramText(text, length);
}

/**
 * No parameters, whether the list is missing or empty, means that the input is taken as raw
 * arguments.
 */
export function createWorkflowInputNodeInfo(params: unknown[] = []): DiagramNodeInfo[] {
  const { length: count } = params;
  return row("paramsLabel", count === 0 ? i18n.t("rawArgs") : i18n.t("fieldCount", { count }));
}

export function createWorkflowResultNodeInfo(run: {
  itemCount: number;
  status?: string;
}): DiagramNodeInfo[] {
  const { itemCount, status } = run;
  return [
    ...row("itemsLabel", itemCount),
    ...row("statusLabel", status, status ? getRunStatusTone(status) : undefined),
  ];
}

export function createDiagramProviderNodeInfo(
  { standardName, nodeId }: WorkflowStructureNodeItem,
  providerLabel: string,
): DiagramNodeInfo[] {
  return [
    ...row("bindingLabel", cut(providerLabel, 34), "accent"),
    ...row("forLabel", standardName ?? nodeId),
  ];
}

export function createDiagramDecisionNodeInfo(
  item: WorkflowStructureBranchItem,
): DiagramNodeInfo[] {
  const { condition, branches } = item;
  switch (item.source) {
    case "run-if": {
      // A run-if has its conditions on the branches, so the first branch that has one speaks for
      // the node. The paths are counted whether they have a condition or not.
      const first = item.branches.find((branch) => branch.condition)?.condition;
      return [...row("ifLabel", cut(first), "accent"), ...row("pathsLabel", branches.length)];
    }
    case "question-classifier":
      return [
        ...row("classifyLabel", cut(condition), "warning"),
        ...row("casesLabel", branches.length),
      ];
    default:
      return [
        ...row("ifLabel", cut(condition), "accent"),
        ...row("branchesLabel", branches.length),
      ];
  }
}

export function createDiagramBranchPathInfo(branch: DiagramBranch): DiagramNodeInfo[] {
  // The condition wins over the description; an empty condition counts as none.
  const { kind, condition, description } = branch;
  return [
    ...row("pathLabel", kind),
    ...(condition
      ? row("whenLabel", cut(condition), "accent")
      : row("descLabel", cut(description))),
  ];
}

export function createDiagramLoopNodeInfo(item: WorkflowStructureLoopItem): DiagramNodeInfo[] {
  // Doesn't ask which fields belong to which kind of loop: what the item lacks gives no row.
  const { source, maxIterations, items, condition } = item;
  return [
    ...row("modeLabel", i18n.t(source === "run-for" ? "forMode" : "whileMode"), "accent"),
    ...row("maxLabel", maxIterations),
    ...row("itemsLabel", cut(items)),
    ...row("whileLabel", cut(condition), "warning"),
  ];
}

/**
 * Chooses the rows by the standard name, the one of the call before that of the definition. The
 * order within each case matters, as the box has room for the first two only: a classifier
 * therefore puts its categories and prompt before the provider, a model step the provider before
 * its prompt.
 */
export function createDiagramExecutionNodeInfo(
  item: WorkflowStructureNodeItem,
  definition: WorkflowStructureNodeDefinition | undefined,
): DiagramNodeInfo[] {
  const standardName = item.standardName ?? definition?.standardName;
  const options = definition?.options;
  // Takes the first option, in the order of the keys, whose summary isn't empty. For a model step
  // "system" thus wins over "prompt", and "prompt" over "mapInput".
  const summarize = (...keys: string[]) =>
    keys.map((key) => summarizeNodeOption(options, key)).find(Boolean);
  const provider = row("providerLabel", cut(readDiagramProviderLabel(definition), 34), "accent");
  const input = row("inputLabel", summarizeDiagramReference(item.input));

  switch (standardName) {
    case "llm":
    case "llm-stream":
      return [...provider, ...row("promptLabel", summarize("system", "prompt", "mapInput"))];
    case "question-classifier": {
      const categories = readStructureArrayLength(
        readStructureObjectProperty(options, "categories"),
      );
      // Without options nothing is known about the categories, so the row is left out. With
      // options the count is shown, even if it is 0.
      return [
        ...row("categoriesLabel", options && categories, "warning"),
        ...row("promptLabel", summarize("userDescription", "system")),
        ...provider,
      ];
    }
    case "output":
      return [...row("streamLabel", item.callee === "runStreamNode" ? "yes" : "no"), ...input];
    case "input":
      // Without a summary for `parse` the row says "default" and doesn't vanish.
      return [
        ...row("parseLabel", summarize("parse") ?? "default"),
        ...row("outputLabel", summarizeDiagramReference(item.output)),
      ];
    case "run-if":
      // The options are the third argument of these calls, after the input and the context, as in
      // `runFor("", context, { items, run })`.
      return [...createRunIfInfo(item.arguments[2]?.value), ...input];
    case "run-for":
    case "run-while":
      return createRunLoopInfo(standardName, item.arguments[2]?.value);
    // Other steps, and those without a standard name, just say what they are and what they are
    // given.
    default:
      return [...row("nodeLabel", standardName ?? item.nodeId), ...input];
  }
}

/** A decision that stands as a plain step, because its branches can't be read. */
function createRunIfInfo(options: StructureValue): DiagramNodeInfo[] {
  const hasElse = readStructureObjectProperty(options, "else") !== undefined;
  const branches = readStructureArrayLength(readStructureObjectProperty(options, "branches"));
  // The else path counts as one more: two branches and an else give 3. The sum is taken before
  // `||`, so a total of 0 becomes undefined and the row is left out, where `row` would otherwise
  // show the 0.
  return [
    ...row("modeLabel", i18n.t("branchMode"), "accent"),
    ...row("pathsLabel", branches + Number(hasElse) || undefined),
  ];
}

/** A loop that stands as a plain step, because its body can't be read. */
function createRunLoopInfo(
  standardName: "run-for" | "run-while",
  options: StructureValue,
): DiagramNodeInfo[] {
  const max = readStructureObjectProperty(options, "maxIterations");
  // Chooses the words and the option together: a run-for tells its `items`, a run-while its
  // `condition`. Both have to change with the same test, or a label would stand before the wrong
  // option.
  const isFor = standardName === "run-for";
  return [
    ...row("modeLabel", i18n.t(isFor ? "forMode" : "whileMode"), "accent"),
    ...row("maxLabel", summarizeStructureValue(max, 20)),
    ...row(
      isFor ? "itemsLabel" : "whileLabel",
      summarizeNodeOption(options, isFor ? "items" : "condition"),
      "warning",
    ),
  ];
}
