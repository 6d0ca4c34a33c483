import type { JsonValue } from "@orvanta/shared/json";
import { copyJson } from "./copy-json.ts";
import type { CompactWorkflowExecutionReport } from "./envelope.ts";
import { JsonPlaces, readJsonPath } from "./json-paths.ts";
import { outputLocationKey, replaceOutputs } from "./outputs.ts";

/** Puts the report of a valid envelope together again. */
export function hydrateCompactWorkflowExecutionReport(
  envelope: CompactWorkflowExecutionReport,
): JsonValue {
  const { payloads, values, references, payloadReferences } = envelope;
  const places = payloads.map(() => new JsonPlaces());
  for (const { payloadIndex, targetPath, valueIndex, valuePath } of payloadReferences) {
    places[payloadIndex]!.take(targetPath, readJsonPath(values[valueIndex]!, valuePath)!);
  }
  const outputs = new Map(
    references.map(({ location, payloadIndex }) => [
      outputLocationKey(location),
      places[payloadIndex]!.replaceIn(payloads[payloadIndex]!),
    ]),
  );
  // The same payload may stand in several places; each gets a copy of its own.
  return replaceOutputs(envelope.report, (location, output) =>
    copyJson(outputs.get(outputLocationKey(location)) ?? output),
  );
}
