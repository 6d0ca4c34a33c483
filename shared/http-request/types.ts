export interface HttpRequestOptions {
  /** Default "GET". */
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array<ArrayBuffer>;
  signal?: AbortSignal;
}

/** What is read of a reply. One of the platform's `fetch` is such a reply too. */
export interface HttpReply {
  status: number;
  statusText: string;
  /** Names are in lower case. */
  headers: Iterable<[name: string, value: string]> & {
    get(name: string): string | null | undefined;
  };
  /** The decoded bytes as they arrive. It fails when the connection ends before the reply does. */
  body: AsyncIterable<Uint8Array> | null;
  text(): Promise<string>;
}

/** Sends one request: `sendHttpRequest`, the platform's `fetch`, or something around them. */
export type HttpRequestOperation = (
  url: string,
  options?: HttpRequestOptions,
) => Promise<HttpReply>;
