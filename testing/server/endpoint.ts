import { ReadableStream } from "node:stream/web";
import type { ServerState } from "./state.ts";

export interface EndpointRequest {
  request: Request;
  /** What stands in place of ":name" in the endpoint's path. */
  params: Record<string, string>;
  query: URLSearchParams;
  state: ServerState;
}

/**
 * Answers one address. A record goes out as the `data` of an envelope; what needs another form, such as
 * a file or a stream, is a `Response`. An `ApiFailure` goes out as the envelope of a failure.
 *
 *     export const readGreeting: Endpoint<Greeting> = ({ params }) => ({ text: `Hello ${params.name}` });
 */
export type Endpoint<Data = unknown> = (
  request: EndpointRequest,
) => Data | Response | Promise<Data | Response>;

/** The form of every answer that is a record. */
export interface ApiResponse<Data = unknown> {
  /** 0 means success. */
  errCode: number;
  errMessage: string;
  data?: Data;
}

export class ApiFailure extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** An answer that goes out as it is made. When its making fails, the connection breaks off. */
export function createStreamResponse(
  pieces: AsyncIterable<Uint8Array>,
  contentType: string,
): Response {
  // The page's types and Node's describe the same stream, but don't know each other.
  const body = ReadableStream.from(pieces) as unknown as BodyInit;
  return new Response(body, { headers: { "content-type": contentType } });
}
