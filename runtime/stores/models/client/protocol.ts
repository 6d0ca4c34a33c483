import type {
  WorkflowLLMChatInput,
  WorkflowLLMChatResult,
  WorkflowLLMStreamChunk,
} from "../types.ts";
import { createImageUrl } from "./images.ts";

/** What to ask a model: either a prompt or messages, and the settings of the request. */
export type ModelRequest = WorkflowLLMChatInput & {
  /** Tools that the vendor itself runs, by the names that the model knows them by. */
  tools?: Record<string, VendorTool>;
};

export type VendorTool = Record<string, unknown>;

export type JsonBody = Record<string, unknown>;

/** What stands in a stream for the word "[DONE]", with which some vendors end one. */
export const STREAM_END: JsonBody = { type: "[DONE]" };

/** How one vendor's interface is written and read. */
export interface ModelProtocol {
  /** Where the vendor itself serves it. */
  publicBaseURL: string;
  endpoint: string;
  /** What asks for an answer in pieces. */
  streamSettings: JsonBody;
  createHeaders(apiKey: string): Record<string, string>;
  createBody(modelId: string, request: ModelRequest): JsonBody;
  /** Nothing for a body that is no answer. */
  readAnswer(body: JsonBody): WorkflowLLMChatResult | undefined;
  /** Gives "finish" only when the answer is complete. */
  readStream(events: AsyncIterable<JsonBody>): AsyncGenerator<WorkflowLLMStreamChunk>;
}

/** How a vendor writes the parts of a message. */
interface VendorParts {
  text(text: unknown, role: string): JsonBody;
  image(url: string): JsonBody;
}

export interface VendorMessage {
  role: string;
  content: string | JsonBody[];
}

/** The request's messages, without whatever else a program keeps in them. */
export function writeMessages(
  { messages, prompt }: ModelRequest,
  parts: VendorParts,
): VendorMessage[] {
  if (messages) {
    return messages.map(({ role: speaker, content }) => {
      // Vendors hear a tool only after a call of it, in their own form. So this is what the user tells.
      const role = speaker === "tool" ? "user" : speaker;
      const isText = !Array.isArray(content);
      return {
        role,
        content: isText ? content : content.map((part) => writePart(part, role, parts)),
      };
    });
  }
  if (prompt === undefined) throw new Error('A model needs a "prompt" or "messages".');
  return [{ role: "user", content: prompt }];
}

/** A part that is neither text nor image is in the vendor's own form already. */
function writePart(part: JsonBody, role: string, parts: VendorParts): JsonBody {
  if (part.type === "text") return parts.text(part.text, role);
  return part.type === "image" && part.image ? parts.image(createImageUrl(part)) : part;
}
