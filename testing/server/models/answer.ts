/** What a request asks of a model, whatever the vendor's protocol. */
export interface ModelQuestion {
  modelId: string;
  /** The text of the last message. */
  question: string;
  headers: Headers;
  body: Record<string, unknown>;
}

/** An answer in pieces, as fast as they come. When they fail, the connection breaks off. */
export interface ModelAnswer {
  pieces: Iterable<string> | AsyncIterable<string>;
  /** Sent in place of the answer. */
  refusal?: { status: number; message: string; headers?: Record<string, string> };
}
