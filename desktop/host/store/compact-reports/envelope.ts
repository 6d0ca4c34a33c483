import { hash } from "node:crypto";
import type { JsonValue } from "@orvanta/shared/json";
import type { JsonPath } from "./json-paths.ts";
import type { OutputLocation } from "./outputs.ts";

export const COMPACT_REPORT_FORMAT = "orvanta.desktop-local-run-report.v3";

/** An output of the report and the payload that it holds. */
export interface CompactPayloadReference {
  location: OutputLocation;
  payloadIndex: number;
}

/** A place in a payload and the shared value, or the part of one, that stands there. */
export interface CompactPayloadValueReference {
  payloadIndex: number;
  targetPath: JsonPath;
  valueIndex: number;
  /** Empty or ["result"]. */
  valuePath: JsonPath;
}

/**
 * The stored form of a run's report. The same output often stands in a report several times: as the
 * result, as the output of a node and among the outputs that the user sees. In the "compact" mode each
 * is kept once, in `payloads`, and so are structured values that several payloads contain, in `values`;
 * null stands in the places that they were taken from.
 */
export interface CompactWorkflowExecutionReport {
  reportFormat: typeof COMPACT_REPORT_FORMAT;
  mode: "raw" | "compact";
  report: JsonValue;
  payloads: JsonValue[];
  values: JsonValue[];
  references: CompactPayloadReference[];
  payloadReferences: CompactPayloadValueReference[];
  /** Of both lists of references; only in the compact mode. */
  referenceChecksum?: string;
}

export function referenceChecksum(
  references: CompactPayloadReference[],
  payloadReferences: CompactPayloadValueReference[],
): string {
  return hash("sha256", JSON.stringify({ references, payloadReferences }));
}
