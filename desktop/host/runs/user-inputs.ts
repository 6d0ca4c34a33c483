/** Reads the questions and answers of a run, which its process has printed or an older version stored. */
import { isUserInputAnswer } from "@orvanta/shared/cancelled-runs";
import { isRecord } from "@orvanta/shared/json";
import type { LocalRunRecord } from "../store/types.ts";

type PendingUserInput = NonNullable<LocalRunRecord["pendingUserInput"]>;
type ResolvedUserInput = NonNullable<LocalRunRecord["resolvedUserInputs"]>[number];

export function readPendingUserInput(value: unknown): PendingUserInput | undefined {
  const isQuestion =
    isRecord(value) &&
    [value.requestId, value.nodeName, value.title].every((text) => typeof text === "string");
  return isQuestion ? (value as unknown as PendingUserInput) : undefined;
}

/** Nothing when there is no list of answers. */
export function readResolvedUserInputs(value: unknown): ResolvedUserInput[] | undefined {
  return Array.isArray(value) ? value.filter(isUserInputAnswer) : undefined;
}
