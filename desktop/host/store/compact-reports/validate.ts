/*
 * Decides whether an unknown value is an envelope that can be unpacked without running into a gap.
 * The outer shape comes first, then the mode: a raw envelope must have empty lists and no
 * checksum, a compact one must match its checksum. After that, the references are matched against
 * the nulls they are to fill, first those in the report and then those in the payloads. Unpacking
 * indexes the lists without checks of its own and relies on this.
 */
import { isRecord, type JsonValue } from "@orvanta/shared/json";
import {
  COMPACT_REPORT_FORMAT,
  referenceChecksum,
  type CompactPayloadReference,
  type CompactPayloadValueReference,
  type CompactWorkflowExecutionReport,
} from "./envelope.ts";
import { JsonPlaces, readJsonPath, type JsonPath } from "./json-paths.ts";
import { listOutputs, outputLocationKey, type OutputLocation } from "./outputs.ts";

/** Whether a stored envelope is whole: only then can its report be put together again. */
export function isCompactWorkflowExecutionReport(
  value: unknown,
): value is CompactWorkflowExecutionReport {
  if (!isRecord(value) || value.reportFormat !== COMPACT_REPORT_FORMAT) return false;
  const { payloads, values, references, payloadReferences } = value;
  // Null is a possible report, so the member must exist, whatever its value.
  if (
    !Object.hasOwn(value, "report") ||
    !Array.isArray(payloads) ||
    !Array.isArray(values) ||
    !Array.isArray(references) ||
    !Array.isArray(payloadReferences)
  ) {
    return false;
  }
  if (value.mode === "raw") {
    return (
      value.referenceChecksum === undefined &&
      [payloads, values, references, payloadReferences].every((list) => list.length === 0)
    );
  }
  // The checksum covers only the references. Changes to the report, payloads or values have to be
  // noticed by the two checks after it, as far as they affect the places to fill.
  return (
    value.mode === "compact" &&
    value.referenceChecksum === referenceChecksum(references, payloadReferences) &&
    haveAllOutputsPayloads(value.report as JsonValue, references, payloads) &&
    haveAllHolesValues(payloads, payloadReferences, values)
  );
}

/** Every output that is null in the report, and no other, has one reference to a payload. */
function haveAllOutputsPayloads(
  report: JsonValue,
  references: unknown[],
  payloads: JsonValue[],
): boolean {
  const holes = new Set(
    listOutputs(report)
      .filter(({ output }) => output === null)
      .map(({ location }) => outputLocationKey(location)),
  );
  // Equal counts, and a different hole deleted by each reference, leave no hole over. With two
  // holes and two references to the result, the second `delete` returns false.
  return (
    references.length > 0 &&
    references.length === holes.size &&
    references.every(
      (reference) =>
        isPayloadReference(reference) &&
        reference.payloadIndex < payloads.length &&
        // Each hole counts once.
        holes.delete(outputLocationKey(reference.location)),
    )
  );
}

/** Every reference fills a null of a payload with something, and none lies inside another. */
function haveAllHolesValues(
  payloads: JsonValue[],
  references: unknown[],
  values: JsonValue[],
): boolean {
  const places = payloads.map(() => new JsonPlaces());
  // The bounds are checked before the lists are read. A shared value that is missing or null is
  // refused, as the place would stay empty. `take` marks the place, so a second reference to it,
  // around it or inside it fails.
  return references.every(
    (reference) =>
      isPayloadValueReference(reference) &&
      reference.payloadIndex < payloads.length &&
      reference.valueIndex < values.length &&
      readJsonPath(payloads[reference.payloadIndex]!, reference.targetPath) === null &&
      (readJsonPath(values[reference.valueIndex]!, reference.valuePath) ?? null) !== null &&
      places[reference.payloadIndex]!.take(reference.targetPath, null),
  );
}

/**
 * Checks the form alone; whether the index lies within the list is up to the caller.
 */
function isPayloadReference(value: unknown): value is CompactPayloadReference {
  return isRecord(value) && isOutputLocation(value.location) && isIndex(value.payloadIndex);
}

function isOutputLocation(value: unknown): value is OutputLocation {
  if (!isRecord(value)) return false;
  return (
    value.kind === "result" ||
    ((value.kind === "nodes" || value.kind === "outputs") && isIndex(value.index))
  );
}

/**
 * An empty target path would replace a whole payload, so it is refused. An empty value path is
 * fine and means the whole shared value.
 */
function isPayloadValueReference(value: unknown): value is CompactPayloadValueReference {
  if (!isRecord(value)) return false;
  const { payloadIndex, targetPath, valueIndex, valuePath } = value;
  return (
    isIndex(payloadIndex) &&
    isIndex(valueIndex) &&
    isPath(targetPath) &&
    targetPath.length > 0 &&
    isPath(valuePath) &&
    (valuePath.length === 0 || (valuePath.length === 1 && valuePath[0] === "result"))
  );
}

function isPath(value: unknown): value is JsonPath {
  return (
    Array.isArray(value) &&
    value.every((segment) => typeof segment === "string" || isIndex(segment))
  );
}

/**
 * Refuses -1, 1.5, NaN and the text "1".
 */
function isIndex(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}
