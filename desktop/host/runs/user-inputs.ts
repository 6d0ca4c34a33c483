/** Reads the questions and answers of a run, which its process has printed or an older version stored. */
import { isUserInputAnswer } from "@orvanta/shared/cancelled-runs";
import { isRecord } from "@orvanta/shared/json";
import type { UserInputRequest, UserInputResolved } from "@orvanta/shared/live-runs";

export function readPendingUserInput(value: unknown): UserInputRequest | undefined {
  const isQuestion =
    isRecord(value) &&
    [value.requestId, value.nodeName, value.title].every((text) => typeof text === "string");
  return isQuestion ? (value as unknown as UserInputRequest) : undefined;
}

/** Nothing when there is no list of answers. */
export function readResolvedUserInputs(value: unknown): UserInputResolved[] | undefined {
  return Array.isArray(value) ? value.filter(isUserInputAnswer) : undefined;
}
