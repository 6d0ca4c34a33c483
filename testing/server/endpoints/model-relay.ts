/*
 * Checks the token of a model request and passes the request on unchanged to the handler for its
 * configuration and endpoint.
 */
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import { anthropicMessages } from "../models/anthropic-messages.ts";
import { responses } from "../models/responses.ts";

const VENDORS: Record<string, Endpoint> = {
  "stand-in-openai/responses": responses,
  "stand-in-anthropic/messages": anthropicMessages,
};

/** Hands a request on to the vendor of a model configuration, for whoever has its token. */
export const relayModelRequest: Endpoint = (endpointRequest) => {
  const { request, params, state } = endpointRequest;
  const { credentialId, endpoint } = params;
  const { headers } = request;
  // Clients send the token in either header; `x-api-key` wins when both are there.
  const token = headers.get("x-api-key") ?? headers.get("authorization")?.replace("Bearer ", "");
  const issued = state.credentialTokens.get(token ?? "");
  // An unknown token has no `credentialId` and fails the first test, so `expiresAt` is read only
  // from an issued one. A token for another configuration fails too.
  if (issued?.credentialId !== credentialId || issued!.expiresAt <= Date.now()) {
    throw new ApiFailure(401, "The model credential is not valid, or not any more.");
  }
  const vendor = VENDORS[`${credentialId}/${endpoint}`];
  if (!vendor) throw new ApiFailure(404, `This configuration has no "${endpoint}".`);
  return vendor(endpointRequest);
};
