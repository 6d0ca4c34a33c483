/** The first two lines of a node. */
import { i18n } from "@orvanta/shared/i18n";
import type {
  WorkflowStructureBranchItem,
  WorkflowStructureLoopItem,
  WorkflowStructureNodeDefinition,
  WorkflowStructureNodeItem,
} from "orvanta";
import { readDiagramProviderLabel } from "./provider-label.ts";
import { redactSecretSource } from "./secrets.ts";

export interface DiagramNodeTexts {
  label: string;
  detail?: string;
}

/** One path out of a decision, of whatever kind. */
export type DiagramBranch = Pick<
  WorkflowStructureBranchItem["branches"][number],
  "kind" | "condition"
> & { label?: string; value?: string; description?: string };

type Definition = WorkflowStructureNodeDefinition | undefined;

/**
 * The way that the label and detail of each node take, so that secrets in names, conditions and
 * descriptions are covered in one place. Build new texts through it as well. An empty detail is
 * left out as a field, which lets a reader use a default.
 */
function readTexts(label: string, detail?: string): DiagramNodeTexts {
  return {
    label: redactSecretSource(label),
    ...(detail && { detail: redactSecretSource(detail) }),
  };
}

export function readCallTexts(
  item: WorkflowStructureNodeItem,
  definition: Definition,
): DiagramNodeTexts {
  return readTexts(definition?.configuredName ?? item.nodeId, readCallDetail(item, definition));
}

function readCallDetail(item: WorkflowStructureNodeItem, definition: Definition): string {
  const { standardName = definition?.standardName, callee, location } = item;
  const provider = readDiagramProviderLabel(definition);
  const parts = [
    standardName,
    provider && `provider: ${provider}`,
    callee,
    `${location.file}:${location.line}`,
  ];
  return parts.filter(Boolean).join(" - ");
}

export function readBranchTexts(
  item: WorkflowStructureBranchItem,
  definition: Definition,
): DiagramNodeTexts {
  // A plain if has no call behind it to describe, so its condition is all the detail there is. The
  // other kinds fall back on the call that decides.
  if (item.source === "if") return readTexts(i18n.t("ifBranch"), item.condition);
  const label = i18n.t(item.source === "run-if" ? "runIf" : "classifierBranch");
  return readTexts(label, item.condition ?? readCallDetail(item.decision, definition));
}

export function readPathTexts(path: DiagramBranch): DiagramNodeTexts {
  return readTexts(path.label ?? path.value ?? path.kind, path.condition ?? path.description);
}

/** What the steps of the path lie within. */
export function readPathPlace(decision: DiagramNodeTexts, path: DiagramBranch): string {
  // Without a condition or description the label stands in for the detail, so there is always
  // something after the colon. A path with the value "cave" reads "Run if: cave", an unnamed one
  // with the condition n > 1 reads "Run if: n > 1".
  const { label, detail = label } = readPathTexts(path);
  const isNamed = path.label !== undefined || path.value !== undefined;
  return `${decision.label}: ${isNamed ? label : detail}`;
}

export function readLoopTexts(
  item: WorkflowStructureLoopItem,
  definition: Definition,
): DiagramNodeTexts {
  const { source, label, condition, items, decision } = item;
  // The author's own label comes first, then what drives the loop, and the deciding call only if
  // none of these is known.
  const detail = label ?? condition ?? items ?? readCallDetail(decision, definition);
  return readTexts(i18n.t(source === "run-for" ? "runFor" : "runWhile"), detail);
}
