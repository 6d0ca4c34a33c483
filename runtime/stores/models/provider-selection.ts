/** Which model provider serves a node: the run's choice, the node's own, or the run's default. */
import { isRecord } from "@orvanta/shared/json";
import { WorkflowError } from "../../base/errors/index.ts";
import type { WorkflowContext } from "../../core/run/context.ts";
import { createTokenUsageReportingLLMProvider } from "./token-usage-reporting.ts";
import type {
  LLMProviderBinding,
  WorkflowLLMProvider,
  WorkflowLLMProviderRef,
  WorkflowLLMProviderSource,
  WorkflowProviderRegistry,
} from "./types.ts";

/** The provider for a node, with its calls counted for the run's token usage. */
export function getLLMProvider(
  context: WorkflowContext,
  nodeName: string,
  source?: WorkflowLLMProviderSource,
): WorkflowLLMProvider {
  try {
    const provider = resolveLLMProvider(source, context, nodeName);
    return createTokenUsageReportingLLMProvider(provider, context, nodeName);
  } catch (failure) {
    if (failure instanceof WorkflowError) throw failure;
    throw createProviderError(
      nodeName,
      `LLM provider is required for node "${nodeName}" but could not be resolved.`,
      { cause: failure },
    );
  }
}

/**
 * The node's binding in the run's registry wins over the node's own source; the fallback of a
 * reference serves only when the run has no default either.
 */
export function resolveLLMProvider(
  source: WorkflowLLMProviderSource | undefined,
  context: WorkflowContext,
  nodeName: string,
): WorkflowLLMProvider {
  const registry = context.providers ?? {};
  type Source = WorkflowLLMProviderSource | undefined;
  const readSource = (source: Source): WorkflowLLMProvider | undefined => {
    if (typeof source === "function") return source(context, nodeName);
    if (typeof source === "string") return findById(registry, source);
    return isProvider(source) ? source : source && findById(registry, source.id);
  };
  const followFallbacks = (source: Source): WorkflowLLMProvider | undefined =>
    readSource(source) ?? (isProviderRef(source) ? followFallbacks(source.fallback) : undefined);

  const provider =
    findBound(registry, nodeName) ??
    readSource(source) ??
    findDefault(registry) ??
    registry.llm ??
    (isProviderRef(source) ? followFallbacks(source.fallback) : undefined);
  if (provider) return provider;
  throw createProviderError(
    nodeName,
    `LLM provider is required for node "${nodeName}" but no provider could be resolved. Give it one: provider: workflow.createLLMProviderFromEnv().`,
  );
}

/** Names a provider of the run's registry that some runs may lack. */
export function createLLMProviderRef(
  id: string,
  fallback?: WorkflowLLMProviderSource,
): WorkflowLLMProviderRef {
  return { kind: "llm-provider-ref", id, fallback };
}

/** The key under which one model of a provider is registered. */
export function createLLMProviderModelKey(providerId: string, modelId: string): string {
  return `${providerId.trim()}::${modelId.trim()}`;
}

function findBound(
  registry: WorkflowProviderRegistry,
  nodeName: string,
): WorkflowLLMProvider | undefined {
  const binding = readBinding(readEntry(registry.llmProviderBindings, nodeName));
  if (!binding) return undefined;
  const provider = findByBinding(registry, binding);
  if (provider) return provider;
  const { providerId, modelId } = binding;
  throw createProviderError(
    nodeName,
    `LLM provider binding "${providerId}/${modelId}" for node "${nodeName}" was not found.`,
    { metadata: { providerId, modelId } },
  );
}

function findDefault(registry: WorkflowProviderRegistry): WorkflowLLMProvider | undefined {
  const binding = readBinding(registry.defaultLLMProviderBinding);
  if (binding) return findByBinding(registry, binding);
  return readEntry(registry.llmProviders, registry.defaultLLMProviderId?.trim() ?? "");
}

function findById(registry: WorkflowProviderRegistry, id: string): WorkflowLLMProvider | undefined {
  const providerId = id.trim();
  if (providerId === "" || providerId === "default") return findDefault(registry);
  return readEntry(registry.llmProviders, providerId);
}

interface ProviderBinding {
  providerId: string;
  modelId: string;
}

function findByBinding(
  { llmProviders }: WorkflowProviderRegistry,
  { providerId, modelId }: ProviderBinding,
): WorkflowLLMProvider | undefined {
  const ofModel =
    modelId && readEntry(llmProviders, createLLMProviderModelKey(providerId, modelId));
  return ofModel || readEntry(llmProviders, providerId);
}

/** A binding without a provider id counts as none. */
function readBinding(binding: LLMProviderBinding | undefined): ProviderBinding | undefined {
  if (binding === undefined) return undefined;
  const { providerId, modelId } =
    typeof binding === "string" ? { providerId: binding, modelId: "" } : binding;
  return providerId.trim() === ""
    ? undefined
    : { providerId: providerId.trim(), modelId: modelId.trim() };
}

/** Names come from workflow programs, so what every object inherits must not count as an entry. */
function readEntry<T>(entries: Record<string, T> | undefined, key: string): T | undefined {
  return entries && Object.hasOwn(entries, key) ? entries[key] : undefined;
}

function isProvider(value: unknown): value is WorkflowLLMProvider {
  return isRecord(value) && typeof value.chat === "function" && typeof value.stream === "function";
}

function isProviderRef(value: unknown): value is WorkflowLLMProviderRef {
  return isRecord(value) && value.kind === "llm-provider-ref";
}

function createProviderError(
  nodeName: string,
  message: string,
  details?: { metadata?: Record<string, unknown>; cause?: unknown },
): WorkflowError {
  return new WorkflowError({ type: "provider_call", message, nodeName, ...details });
}
