import { isWorkflowOutputItem } from "@orvanta/shared/output-items";
import type { WorkflowOutputItem } from "../../../model/output/index.ts";
import {
  readOutputItemsFromReport,
  type LocalRunRecord,
  type RunOutputReport,
  type RunTimer,
  type UserInputResolved,
} from "../../../model/runs/index.ts";
import { NodePlaces } from "./node-places.ts";

export type RunOutputBlock = { key: string; order: number } & (
  | { type: "items"; items: WorkflowOutputItem[] }
  | { type: "markdown"; content: string }
  | { type: "timer"; timer: RunTimer }
  | { type: "resolved-input"; resolved: UserInputResolved }
  /** The run has the question. */
  | { type: "pending-input" }
);

type ItemsBlock = Extract<RunOutputBlock, { type: "items" }>;

/** Of one node, what it showed stands before its timers, and these before its questions. */
const RANKS: Record<RunOutputBlock["type"], number> = {
  items: 0,
  markdown: 0,
  timer: 1,
  "resolved-input": 2,
  "pending-input": 2,
};

function sortBlocks(blocks: RunOutputBlock[]): RunOutputBlock[] {
  return blocks.sort(
    (left, right) => left.order - right.order || RANKS[left.type] - RANKS[right.type],
  );
}

/** In the order in which the run came to them. */
export function createRunOutputBlocks(run: LocalRunRecord): RunOutputBlock[] {
  const { report, status, pendingUserInput } = run;
  // A process that dies at once has reported none.
  const answers = report.resolvedUserInputs?.length
    ? report.resolvedUserInputs
    : (run.resolvedUserInputs ?? []);
  const asked = status === "waiting_for_input" ? pendingUserInput : undefined;
  const question = asked && { requestId: asked.requestId, request: asked };
  const places = new NodePlaces(report.nodes, question ? [...answers, question] : answers);
  const blocks = [
    ...createItemBlocks(run),
    ...(report.timers ?? []).map((timer): RunOutputBlock => {
      return {
        type: "timer",
        key: `timer-${timer.timerId}`,
        order: places.placeTimer(timer),
        timer,
      };
    }),
    ...answers.map((resolved): RunOutputBlock => {
      const order = places.placeQuestion(resolved);
      return { type: "resolved-input", key: `resolved-${resolved.requestId}`, order, resolved };
    }),
  ];
  if (question) {
    const order = places.placeQuestion(question);
    blocks.push({ type: "pending-input", key: `pending-${question.requestId}`, order });
  }
  return sortBlocks(blocks);
}

/** The outputs of the nodes, or what the workflow returned. */
function createItemBlocks({ report }: LocalRunRecord): RunOutputBlock[] {
  const blocks: RunOutputBlock[] = [];
  const nodes = new Set<number>();
  for (const output of report.outputs) {
    const block = readOutput(output);
    if (block.items.length === 0) continue;
    const isKnown = nodes.has(block.order);
    blocks.push(isKnown ? { ...block, key: `${block.key}-${output.order}` } : block);
    nodes.add(block.order);
  }
  if (blocks.length > 0) return blocks;
  const items = readOutputItemsFromReport(report);
  return items.length > 0 ? [{ type: "items", key: "output-fallback", order: 0, items }] : [];
}

/** A run that goes on has the same outputs and a few new ones: each is read once. */
const knownOutputs = new WeakMap<RunOutputReport, ItemsBlock>();

function readOutput(output: RunOutputReport): ItemsBlock {
  const known = knownOutputs.get(output);
  if (known) return known;
  const { nodeOrder: order, output: payload } = output;
  // Outputs are listed anew as they finish, so that only their node stays the same.
  const block: ItemsBlock = {
    type: "items",
    key: `output-${order}`,
    order,
    items: readItems(payload),
  };
  knownOutputs.set(output, block);
  return block;
}

/** The same list as long as it can be, by which a view sees that nothing has changed. */
function readItems(output: { items?: unknown } | null | undefined): WorkflowOutputItem[] {
  const items: unknown = output?.items;
  if (!Array.isArray(items)) return [];
  return items.every(isWorkflowOutputItem) ? items : items.filter(isWorkflowOutputItem);
}

/** While there are no items, a text stands in for them: before the first question, or last. */
export function addFallbackMarkdown(blocks: RunOutputBlock[], content: string): RunOutputBlock[] {
  if (content.trim() === "" || blocks.some(({ type }) => type === "items")) return blocks;
  const question = blocks.find(({ type }) => RANKS[type] === RANKS["pending-input"]);
  const order = question ? question.order - 0.5 : (blocks.at(-1)?.order ?? 0) + 0.5;
  return sortBlocks([...blocks, { type: "markdown", key: "markdown-fallback", order, content }]);
}
