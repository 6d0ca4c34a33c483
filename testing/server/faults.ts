/** Lets single endpoints misbehave while the rest of the server is well. */
import { STATUS_CODES } from "node:http";
import { ApiFailure, createStreamResponse, type Endpoint } from "./endpoint.ts";

/**
 * Gives no answer until the fault has gone, breaks off in the middle of one, or refuses with a status: in the
 * server's own form, or with the page of a gateway that stands before it.
 */
export type Fault = "hold" | "break" | number | "gateway 401" | "gateway 503";

export class Faults {
  #faults: Record<string, Fault> = {};
  #change = Promise.withResolvers<void>();

  /** By endpoint, as `routes.ts` names them. They take the place of all others; what was held back goes on. */
  set(faults: Record<string, Fault>): void {
    this.#faults = faults;
    this.#change.resolve();
    this.#change = Promise.withResolvers();
  }

  /** Called before the endpoint answers; what is given back goes out in the place of its answer. */
  async interfere(endpoint: string): Promise<Response | undefined> {
    while (this.#faults[endpoint] === "hold") await this.#change.promise;
    const fault = this.#faults[endpoint];
    if (fault === "break") return createStreamResponse(breakOff(), "application/json");
    if (typeof fault === "string") return answerAsGateway(Number(fault.replace("gateway ", "")));
    if (fault !== undefined) throw new ApiFailure(fault, `This fails with ${fault}.`);
    return undefined;
  }
}

async function* breakOff(): AsyncGenerator<Uint8Array> {
  yield new TextEncoder().encode(`{"errCode":`);
  throw new Error("The answer breaks off.");
}

function answerAsGateway(status: number): Response {
  const page = `<html><body><h1>${status} ${STATUS_CODES[status]}</h1></body></html>`;
  return new Response(page, { status, headers: { "content-type": "text/html" } });
}

export const changeFaults: Endpoint = async ({ request, state }) => {
  state.faults.set((await request.json()) as Record<string, Fault>);
  return {};
};
