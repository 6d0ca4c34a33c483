import type { ApiResponse } from "./api-response.ts";
import { validateServerReachability } from "./connection-check.ts";

/** So long nobody doubts that the server is there. */
const PATIENCE_MS = 3000;

/**
 * Settles with what is wrong as soon as the server no longer answers while something waits for it: a request
 * never gives up by itself.
 */
export async function findServerLoss(isWaiting: () => boolean): Promise<string | undefined> {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
    if (!isWaiting()) return undefined;
    const check = await validateServerReachability();
    if (!check.ok) return check.message;
  }
}

/** The answer to a request, or that there is nobody to answer it. */
export async function answerOrServerLoss<Data>(
  request: Promise<ApiResponse<Data>>,
): Promise<ApiResponse<Data>> {
  let isWaiting = true;
  const answer = request.finally(() => (isWaiting = false));
  const loss = findServerLoss(() => isWaiting);
  return Promise.race([answer, loss.then((errMessage = "") => ({ errCode: -1, errMessage }))]);
}
