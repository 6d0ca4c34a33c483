/** How the page greets the server anew: whether it is there, and who it takes the user for. */
import {
  apiClient,
  validateServerReachability,
  type Cancellable,
  type ConnectionCheck,
} from "../../server/index.ts";
import { readAccount, type AccountAnswer } from "./account.ts";

type Greeting = { ok: true; answer: AccountAnswer } | Extract<ConnectionCheck, { ok: false }>;

/** `check` tells whether the server is there, or more. */
export async function greetServer(
  check = (options: Cancellable) => validateServerReachability(apiClient, options),
  options: Cancellable = {},
): Promise<Greeting> {
  const reached = await check(options);
  return reached.ok ? { ok: true, answer: await readAccount(options) } : reached;
}
