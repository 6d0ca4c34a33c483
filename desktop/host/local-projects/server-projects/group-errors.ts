/*
 * Gives failures around project groups a localized desktop key beside their plain message, either
 * directly or by wrapping a check that throws errors of its own.
 */
import { OrvantaLocalizedError, type MessageKey, type MessageValues } from "@orvanta/shared/i18n";

export type ProjectGroupMessageKey = Extract<MessageKey<"desktop">, `projectGroup${string}`>;

export function createProjectGroupLocalizedError(
  key: ProjectGroupMessageKey,
  message: string,
  values?: MessageValues,
): OrvantaLocalizedError {
  return new OrvantaLocalizedError(message, {
    namespace: "desktop",
    key,
    ...(values && { values }),
  });
}

/** Makes a check, and gives its failure, whose message says what is wrong, the words of the group. */
export function explainFailure<Result>(
  key: ProjectGroupMessageKey,
  check: () => Result,
  values?: MessageValues,
): Result {
  const explain = (error: unknown): never => {
    throw createProjectGroupLocalizedError(key, (error as Error).message, values);
  };
  try {
    const result = check();
    // A rejection would arrive after this `try` has been left, so a promise gets its own `catch`.
    // Both ways end in `explain`, which keeps the message.
    return result instanceof Promise ? (result.catch(explain) as Result) : result;
  } catch (error) {
    return explain(error);
  }
}
