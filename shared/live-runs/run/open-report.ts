import type { LiveRunRecord, RunReport } from "../types.ts";
import { createNodeList, type NodeList } from "./nodes.ts";
import { createOutputList, type OutputList } from "./outputs.ts";

/** A report while events are applied to it. */
export interface OpenReport extends Omit<RunReport, "nodes" | "outputs"> {
  nodes: NodeList;
  outputs: OutputList;
}

export interface OpenRecord extends Omit<LiveRunRecord, "report"> {
  report: OpenReport;
}

/** What the reports of live runs were made from, so that the next event goes on with it. */
const openReports = new WeakMap<RunReport, OpenReport>();

export function openRecord(record: LiveRunRecord): OpenRecord {
  const { report } = record;
  return { ...record, report: openReports.get(report) ?? openReport(report) };
}

function openReport(report: RunReport): OpenReport {
  const { nodes, outputs } = report;
  return { ...report, nodes: createNodeList(nodes), outputs: createOutputList(outputs) };
}

/**
 * The record as everybody else reads it. Its long lists are made when somebody looks at them: while a run is
 * busy, most versions of its record are replaced before.
 */
export function closeRecord(record: OpenRecord): LiveRunRecord {
  const { nodes, outputs } = record.report;
  const report: RunReport = {
    ...record.report,
    get nodes() {
      return nodes.toArray();
    },
    get outputs() {
      return outputs.toArray();
    },
  };
  openReports.set(report, record.report);
  return { ...record, report };
}
