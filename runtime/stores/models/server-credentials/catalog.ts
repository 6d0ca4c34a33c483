/** Reads what the server grants. One entry that is out of order refuses the whole catalog. */
import { isRecord } from "@orvanta/shared/json";
import { createCredentialError } from "./errors.ts";
import type {
  ServerLLMCredential,
  ServerLLMCredentialCatalog,
  ServerLLMModelDetail,
} from "./types.ts";

const CAPABILITIES = ["vision", "webSearch", "reasoning", "toolCalling"] as const;

/**
 * The credentials must be a list and fetchedAt a text, whatever the text says. The result is built
 * anew, so fields not known here are dropped.
 */
export function validateCatalog(value: unknown): ServerLLMCredentialCatalog {
  if (!isRecord(value) || !Array.isArray(value.credentials) || !isText(value.fetchedAt)) {
    throw createInvalidCatalogError();
  }
  const credentials = value.credentials.map(validateCredentialRecord);
  const catalog: ServerLLMCredentialCatalog = { credentials, fetchedAt: value.fetchedAt };
  if (Array.isArray(value.warnings)) {
    // Warnings are treated more mildly than credentials: a malformed one is left out and does not
    // refuse the catalog.
    catalog.warnings = value.warnings.flatMap((warning) => {
      const { id, name, code } = isRecord(warning) ? warning : {};
      return isText(id) && isText(name) && isText(code) ? [{ id, name, code }] : [];
    });
  }
  return catalog;
}

/**
 * Copies the known fields into a new record once all of them have passed. An empty id or name is
 * accepted, a blank token or model is not.
 */
export function validateCredentialRecord(value: unknown): ServerLLMCredential {
  if (!isRecord(value)) throw createInvalidCatalogError();
  const { id, name, platform, providerType, proxyPath, credentialToken, expiresAt } = value;
  // The expiry must parse because the manager compares the time left with numbers: with NaN each
  // comparison is false, and the token would pass as not expired.
  const isValid =
    isText(id) &&
    isText(name) &&
    isText(platform) &&
    (providerType === "anthropic" || providerType === "openai-responses") &&
    Array.isArray(value.models) &&
    value.models.every(isFilledText) &&
    isText(proxyPath) &&
    proxyPath.startsWith("/") &&
    isFilledText(credentialToken) &&
    isText(expiresAt) &&
    !Number.isNaN(Date.parse(expiresAt));
  if (!isValid) throw createInvalidCatalogError();
  // Repeated models are merged first, since validateModelDetails returns one detail for each entry
  // of this list.
  const models = [...new Set(value.models as string[])];
  const modelDetails = validateModelDetails(value.modelDetails ?? [], models);
  return {
    id,
    name,
    platform,
    providerType,
    models,
    modelDetails,
    proxyPath,
    credentialToken,
    expiresAt,
  };
}

/** One detail for each model; a model that the server tells nothing about can do nothing special. */
export function validateModelDetails(value: unknown, models: string[]): ServerLLMModelDetail[] {
  if (!Array.isArray(value)) throw createInvalidCatalogError();
  const details = new Map<string, ServerLLMModelDetail>();
  for (const detail of value.map(validateModelDetail)) {
    // A detail for a model that is not offered, or a second one for the same model, refuses the
    // catalog.
    if (!models.includes(detail.id) || details.has(detail.id)) throw createInvalidCatalogError();
    details.set(detail.id, detail);
  }
  // Goes by the models, not by the details: models a and b with a detail for b alone give a plain
  // a first, then b as the server describes it.
  return models.map((id) => details.get(id) ?? createPlainModelDetail(id));
}

function validateModelDetail(value: unknown): ServerLLMModelDetail {
  const { id, name, capabilities } = isRecord(value) ? value : {};
  // All four capabilities must be there as booleans; a missing one is not taken as false.
  const isValid =
    isText(id) &&
    isFilledText(name) &&
    isRecord(capabilities) &&
    CAPABILITIES.every((capability) => typeof capabilities[capability] === "boolean");
  if (!isValid) throw createInvalidCatalogError();
  const { vision, webSearch, reasoning, toolCalling } =
    capabilities as ServerLLMModelDetail["capabilities"];
  return { id, name, capabilities: { vision, webSearch, reasoning, toolCalling } };
}

function createPlainModelDetail(id: string): ServerLLMModelDetail {
  const capabilities = { vision: false, webSearch: false, reasoning: false, toolCalling: false };
  return { id, name: id, capabilities };
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}

function isFilledText(value: unknown): value is string {
  return isText(value) && value.trim() !== "";
}

function createInvalidCatalogError() {
  return createCredentialError(
    "provider_call",
    "Orvanta Server returned an invalid AI credential catalog.",
    "orvantaServerInvalidAiCatalog",
  );
}
