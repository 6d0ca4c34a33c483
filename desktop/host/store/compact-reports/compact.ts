/*
 * Turns a run's report into the JSON bytes of an envelope. The outputs are first taken out of the
 * report, leaving a frame with null in their places, and equal ones are recognised by the hash of
 * their text. Frame, payloads and references are then joined into a compact envelope, with
 * repeated values inside the payloads shared if the total is small enough. The raw envelope is
 * used when a limit is passed, there is no output, or compacting saves nothing.
 */
import { hash } from "node:crypto";
import type { JsonValue } from "@orvanta/shared/json";
import {
  COMPACT_REPORT_FORMAT,
  referenceChecksum,
  type CompactPayloadReference,
  type CompactWorkflowExecutionReport,
} from "./envelope.ts";
import { replaceOutputs } from "./outputs.ts";
import { shareRepeatedValues } from "./shared-values.ts";

const MAX_COMPACTED_BYTES = 32 * 1024 * 1024;
/**
 * Lower than the limit above, because sharing parses all payloads again and walks through them.
 */
const MAX_SHARED_VALUES_BYTES = 16 * 1024 * 1024;
const MAX_OUTPUTS = 10_000;

export function compactWorkflowExecutionReport(report: unknown): CompactWorkflowExecutionReport {
  return JSON.parse(createReportEnvelope(report).toString());
}

/**
 * The JSON text of a report's envelope in UTF-8, compact where that makes it smaller.
 *
 * A report is long and is written again and again while it grows. Most of the time would go into fresh
 * memory for long texts, so the envelope is put together from the bytes of the single outputs.
 */
export function createReportEnvelope(report: unknown): Buffer {
  const payloads: Buffer[] = [];
  const payloadIndexes = new Map<string, number>();
  const references: CompactPayloadReference[] = [];
  let reportSize = 0;

  const frame = stringifyReport(
    replaceOutputs(report as JsonValue, (location, output) => {
      const payload = stringifyReport(output);
      const key = hash("sha256", payload);
      // `push` runs just for a new payload and returns the new length, so one less is its
      // position.
      const payloadIndex = payloadIndexes.get(key) ?? payloads.push(payload) - 1;
      payloadIndexes.set(key, payloadIndex);
      references.push({ location, payloadIndex });
      // The frame already counts four bytes for the null, so the sum is the size of the whole
      // report: `{"a":1}` adds 3 to a frame of 27 bytes, for a report of 30.
      reportSize += payload.length - "null".length;
      return null;
    }),
  );
  reportSize += frame.length;

  const isCompactable =
    references.length > 0 && references.length <= MAX_OUTPUTS && reportSize <= MAX_COMPACTED_BYTES;
  if (isCompactable) {
    const mayShareValues = reportSize <= MAX_SHARED_VALUES_BYTES;
    const compact = createCompactEnvelope(frame, payloads, references, mayShareValues);
    // The empty raw envelope gives the size of the wrapping, so the raw form is measured without
    // being built. At equal size raw wins.
    if (compact.length < reportSize + createRawEnvelope("").length) return compact;
  }
  return createRawEnvelope(stringifyReport(report));
}

function createRawEnvelope(report: Buffer | ""): Buffer {
  return concat([
    `{"reportFormat":"${COMPACT_REPORT_FORMAT}","mode":"raw","report":`,
    report,
    ',"payloads":[],"values":[],"references":[],"payloadReferences":[]}',
  ]);
}

function createCompactEnvelope(
  report: Buffer,
  payloads: Buffer[],
  references: CompactPayloadReference[],
  mayShareValues: boolean,
): Buffer {
  // Without sharing, the payload bytes go in as they are. There is at least one payload here, as
  // the caller requires a reference; an empty list would lack its opening bracket.
  const shared = mayShareValues
    ? shareRepeatedValues(payloads.map((payload) => JSON.parse(payload.toString())))
    : undefined;
  const payloadReferences = shared?.payloadReferences ?? [];
  return concat([
    `{"reportFormat":"${COMPACT_REPORT_FORMAT}","mode":"compact","report":`,
    report,
    ',"payloads":',
    ...(shared
      ? [JSON.stringify(shared.payloads)]
      : [...payloads.flatMap((payload, index) => [index === 0 ? "[" : ",", payload]), "]"]),
    `,"values":${JSON.stringify(shared?.values ?? [])}`,
    `,"references":${JSON.stringify(references)}`,
    `,"payloadReferences":${JSON.stringify(payloadReferences)}`,
    `,"referenceChecksum":"${referenceChecksum(references, payloadReferences)}"}`,
  ]);
}

function concat(pieces: (Buffer | string)[]): Buffer {
  return Buffer.concat(
    pieces.map((piece) => (typeof piece === "string" ? Buffer.from(piece) : piece)),
  );
}

function stringifyReport(value: unknown): Buffer {
  const failure = "Workflow execution reports must be JSON-serializable.";
  let text: string | undefined;
  try {
    text = JSON.stringify(value);
  } catch (cause) {
    throw new TypeError(failure, { cause });
  }
  // For undefined or a function `JSON.stringify` returns undefined instead of throwing.
  if (text === undefined) throw new TypeError(failure);
  return Buffer.from(text);
}
