import { askToSignIn } from "../../../store/index.ts";
import type { ApiResponse } from "../../../server/index.ts";

/** Where the server no longer takes the user's key, the page asks for a sign-in. What was typed waits for it. */
export async function askServer<Data>(
  pending: Promise<ApiResponse<Data>>,
): Promise<ApiResponse<Data>> {
  const answer = await pending;
  if (answer.errCode === 401) askToSignIn();
  return answer;
}
