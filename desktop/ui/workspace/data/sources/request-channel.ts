import type { ApiResponse } from "../../../server/index.ts";

/** Requests of which only the newest counts: each ends the one before it. */
export class RequestChannel {
  #current: AbortController | undefined;

  /** Nothing for an answer that came too late; it must change nothing at all. */
  async ask<Data>(
    request: (signal: AbortSignal) => Promise<ApiResponse<Data>>,
  ): Promise<Answer<Data> | undefined> {
    this.cancel();
    const current = (this.#current = new AbortController());
    const answer = await request(current.signal).catch((error: unknown): ApiResponse<Data> => ({
      errCode: -1,
      errMessage: error instanceof Error ? error.message : "",
    }));
    if (this.#current !== current) return undefined;
    this.#current = undefined;
    const { errCode, errMessage, data } = answer;
    // A success without what was asked for is none.
    return errCode === 0 && data !== undefined && data !== null
      ? { data }
      : { failure: errMessage.trim() };
  }

  cancel(): void {
    this.#current?.abort();
    this.#current = undefined;
  }
}

/** What was asked for, or why it did not come; the reason may be empty. */
export type Answer<Data> =
  { data: Data; failure?: undefined } | { data?: undefined; failure: string };
