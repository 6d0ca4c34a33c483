import { createFailedResponse, type ApiResponse } from "../../../server/index.ts";

/**
 * An answer of this machine in the form of a server's, so that a view treats both alike. The host finishes what
 * it has begun, but nobody waits for what was cancelled.
 */
export async function askLocally<Data>(
  ask: () => Promise<Data>,
  signal?: AbortSignal,
): Promise<ApiResponse<Data>> {
  if (signal?.aborted) return createFailedResponse(signal.reason);
  const cancellation = Promise.withResolvers<ApiResponse<Data>>();
  const cancel = () => cancellation.resolve(createFailedResponse(signal?.reason));
  signal?.addEventListener("abort", cancel, { once: true });
  const answer = ask().then((data) => ({ errCode: 0, errMessage: "", data }), createFailedResponse);
  try {
    return await Promise.race([answer, cancellation.promise]);
  } finally {
    signal?.removeEventListener("abort", cancel);
  }
}

/** The same for something that may not exist. */
export async function findLocally<Data>(
  ask: () => Promise<Data | null>,
  missingMessage: string,
  signal?: AbortSignal,
): Promise<ApiResponse<Data>> {
  const { data, ...answer } = await askLocally(ask, signal);
  if (answer.errCode !== 0) return answer;
  return data === null || data === undefined
    ? { errCode: 404, errMessage: missingMessage }
    : { ...answer, data };
}
