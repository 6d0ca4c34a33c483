/** How the page greets the server anew: whether it is there, and who it takes the user for. */
import {
  apiClient,
  validateServerReachability,
  type ApiClient,
  type Cancellable,
  type ConnectionCheck,
} from "../../server/index.ts";
import { readAccount, type AccountAnswer } from "./account.ts";

type Greeting = { ok: true; answer: AccountAnswer } | Extract<ConnectionCheck, { ok: false }>;

interface GreetingOptions extends Cancellable {
  /** With another key than the one that the page works with. */
  client?: ApiClient;
  /** Tells whether the server is there, or more. */
  check?: (client: ApiClient, options: Cancellable) => Promise<ConnectionCheck>;
}

export async function greetServer({
  client = apiClient,
  check = validateServerReachability,
  signal,
}: GreetingOptions = {}): Promise<Greeting> {
  const reached = await check(client, { signal });
  return reached.ok ? { ok: true, answer: await readAccount(client, { signal }) } : reached;
}
