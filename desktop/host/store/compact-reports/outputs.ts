/** The places of a report that hold an output. */
import { isRecord, type JsonValue } from "@orvanta/shared/json";

export type OutputLocation = { kind: "result" } | { kind: "nodes" | "outputs"; index: number };

interface ReportOutput {
  location: OutputLocation;
  output: JsonValue;
}

export function outputLocationKey(location: OutputLocation): string {
  return location.kind === "result" ? "result" : `${location.kind}:${location.index}`;
}

/** The result's output, then those of the nodes and of the visible outputs, in order. */
export function listOutputs(report: JsonValue): ReportOutput[] {
  const outputs: ReportOutput[] = [];
  replaceOutputs(report, (location, output) => {
    outputs.push({ location, output });
    return output;
  });
  return outputs;
}

/** A copy of the report with other outputs; everything else is shared with the report. */
export function replaceOutputs(
  report: JsonValue,
  replace: (location: OutputLocation, output: JsonValue) => JsonValue,
): JsonValue {
  if (!isRecord(report)) return report;
  const replaceOutput = (holder: JsonValue, location: OutputLocation): JsonValue =>
    isRecord(holder) && holder.output !== undefined
      ? { ...holder, output: replace(location, holder.output) }
      : holder;

  const copy = { ...report };
  const { result } = report;
  if (isRecord(result) && isRecord(result.data)) {
    copy.result = { ...result, data: replaceOutput(result.data, { kind: "result" }) };
  }
  for (const kind of ["nodes", "outputs"] as const) {
    const holders = report[kind];
    if (Array.isArray(holders)) {
      copy[kind] = holders.map((holder, index) => replaceOutput(holder, { kind, index }));
    }
  }
  return copy;
}
