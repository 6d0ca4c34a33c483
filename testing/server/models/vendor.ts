/** What the stand-in's vendors have in common; their protocols differ in the words around the answer. */
import { isRecord } from "@orvanta/shared/json";
import { createStreamResponse, type Endpoint } from "../endpoint.ts";
import type { ModelAnswer } from "./answer.ts";

/** An answer, as far as it has come. Every piece counts as a token. */
export interface SpokenAnswer {
  id: string;
  modelId: string;
  text: string;
  inputTokens: number;
  outputTokens: number;
}

export interface VendorProtocol {
  /** The reply that holds the whole answer. */
  createReply(answer: SpokenAnswer): object;
  /** The events of a streamed answer: before its first piece, for each piece, and after the last one. */
  createFirstEvents(answer: SpokenAnswer): object[];
  createPieceEvent(piece: string, answer: SpokenAnswer): object;
  createLastEvents(answer: SpokenAnswer): (object | string)[];
}

export function createVendorEndpoint(protocol: VendorProtocol): Endpoint {
  return async ({ request, state }) => {
    const { headers } = request;
    if (!headers.has("authorization") && !headers.has("x-api-key")) {
      return refuse(401, "A request needs an API key. Any will do.");
    }
    const body = (await request.json()) as Record<string, unknown>;
    const modelId = String(body.model);
    const question = readQuestion(body.messages ?? body.input);
    const { pieces, refusal } = state.answerModel({ modelId, question, headers, body });
    if (refusal) return refuse(refusal.status, refusal.message, refusal.headers);

    const answer: SpokenAnswer = {
      id: `answer-${crypto.randomUUID()}`,
      modelId,
      text: "",
      inputTokens: question.split(/\s+/).length,
      outputTokens: 0,
    };
    return body.stream
      ? createStreamResponse(writeEvents(protocol, pieces, answer), "text/event-stream")
      : createStreamResponse(writeReply(protocol, pieces, answer), "application/json");
  };
}

async function* writeReply(
  protocol: VendorProtocol,
  pieces: ModelAnswer["pieces"],
  answer: SpokenAnswer,
): AsyncGenerator<Uint8Array> {
  for await (const piece of pieces) addPiece(answer, piece);
  yield Buffer.from(JSON.stringify(protocol.createReply(answer)));
}

async function* writeEvents(
  protocol: VendorProtocol,
  pieces: ModelAnswer["pieces"],
  answer: SpokenAnswer,
): AsyncGenerator<Uint8Array> {
  const write = (event: object | string) => {
    const name = typeof event === "object" && "type" in event ? `event: ${event.type}\n` : "";
    const data = typeof event === "string" ? event : JSON.stringify(event);
    return Buffer.from(`${name}data: ${data}\n\n`);
  };
  yield* protocol.createFirstEvents(answer).map(write);
  for await (const piece of pieces) {
    addPiece(answer, piece);
    yield write(protocol.createPieceEvent(piece, answer));
  }
  yield* protocol.createLastEvents(answer).map(write);
}

function addPiece(answer: SpokenAnswer, piece: string): void {
  answer.text += piece;
  answer.outputTokens += 1;
}

/** The clients of both vendors find the message in this form. */
function refuse(status: number, message: string, headers?: Record<string, string>): Response {
  return Response.json({ type: "error", error: { message } }, { status, headers });
}

/** The text of the last message, or the only text. */
function readQuestion(messages: unknown): string {
  if (!Array.isArray(messages)) return String(messages ?? "");
  const { content } = messages.at(-1) ?? {};
  if (!Array.isArray(content)) return String(content ?? "");
  return content.map((part) => (isRecord(part) && part.text) || "").join("\n");
}
