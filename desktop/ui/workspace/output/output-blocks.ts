/** The entries of the output column, in the order in which the run came to them. */
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowOutputItem } from "../../model/output/index.ts";
import {
  readOutputItemsFromReport,
  type LocalRunRecord,
  type RunTimer,
} from "../../model/runs/index.ts";

type ResolvedUserInput = NonNullable<LocalRunRecord["resolvedUserInputs"]>[number];

/**
 * The order is a place among the nodes, not an index: blocks may share one, and an answer may
 * stand at a half, between two nodes.
 */
export type RunOutputBlock = { key: string; order: number } & (
  | { type: "items"; items: WorkflowOutputItem[] }
  | { type: "timer"; timer: RunTimer }
  | { type: "resolved-input"; resolved: ResolvedUserInput }
);

export function createRunOutputBlocks({ report, ...run }: LocalRunRecord): RunOutputBlock[] {
  // The first node whose output holds the id gives the place; without such a node it is undefined,
  // and the callers choose another.
  const findOrder = (field: "timerId" | "requestId", id: string) =>
    report.nodes.find(({ output }) => isRecord(output) && output[field] === id)?.order;
  /** A tool is approved between two nodes: after the last that began before the question was asked. */
  const findOrderInTime = (time: string) =>
    Math.max(0, ...report.nodes.map((node) => (node.startedAt <= time ? node.order : 0))) + 0.5;
  const outputs = report.outputs.map(({ order, nodeOrder, output }): RunOutputBlock => {
    const key = `output-${order}-${nodeOrder}`;
    return { type: "items", key, order: nodeOrder, items: output.items };
  });
  // What the report itself returns is read only when no node has put anything out, so the same
  // result isn't shown twice.
  const returned = outputs.length === 0 ? readOutputItemsFromReport(report) : [];
  const timers = (report.timers ?? []).map((timer): RunOutputBlock => {
    const { timerId } = timer;
    // A timer that no node's output names goes to the end.
    const order = findOrder("timerId", timerId) ?? Number.MAX_SAFE_INTEGER;
    return { type: "timer", key: `timer-${timerId}`, order, timer };
  });
  // A list on the run goes before the one in the report, even when it is empty.
  const answers = run.resolvedUserInputs ?? report.resolvedUserInputs ?? [];
  const resolved = answers.map((answer): RunOutputBlock => {
    const { requestId, request } = answer;
    // Times are compared as texts, so they must share one ISO format. If nodes 3 and 4 began at
    // :03 and :05, a question from :04 gets 3.5.
    const order =
      findOrder("requestId", requestId) ??
      (request ? findOrderInTime(request.createdAt) : Number.MAX_SAFE_INTEGER);
    return { type: "resolved-input", key: `resolved-${requestId}`, order, resolved: answer };
  });
  // The sort is stable: at the same order, outputs come before timers and timers before answers,
  // as they are listed here.
  return [
    ...outputs,
    ...(returned.length > 0
      ? [{ type: "items" as const, key: "output-fallback", order: 0, items: returned }]
      : []),
    ...timers,
    ...resolved,
  ].sort((left, right) => left.order - right.order);
}
