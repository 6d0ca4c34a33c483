/** Where the model provider of a node comes from: its options, the environment, or a call that binds it. */
import { i18n } from "@orvanta/shared/i18n";
import type {
  WorkflowStructureApiCall,
  WorkflowStructureNodeDefinition,
  WorkflowStructureValue,
} from "orvanta";
import {
  formatStructureLocation,
  readStructureLiteralString,
  readStructureObjectProperty,
  redactSecretSource,
  resolveStructureValue,
  type StructureValue,
} from "../texts/index.ts";
import {
  describeFields,
  describeStructureValue,
  describeVariable,
  type StructureVariables,
} from "./describe.ts";
import type { DiagramDefinitions } from "./definitions.ts";
import type { DiagramStaticDetail } from "./types.ts";

/** The environment keys that each field of a provider may come from. */
const ENVIRONMENT_KEYS = {
  type: ["LLM_TYPE", "TYPE"],
  apiKey: ["LLM_API_KEY", "API_KEY", "APIKEY"],
  baseURL: ["LLM_BASE_URL", "BASE_URL"],
  model: ["LLM_MODEL", "MODEL"],
};

/**
 * Finds `createLLMProviderFromEnv` and `createLLMProviderFromWorkflowEnv` anywhere in a text, so
 * it works on a single source as well as on several joined ones.
 */
function isProviderEnvSource(source: string): boolean {
  return /createLLMProviderFrom(?:Workflow)?Env/.test(source);
}

/** The sections of the provider that the options of a node name, and of the call that binds it. */
export function createProviderReferenceStaticDetails(
  definitions: DiagramDefinitions,
  options: StructureValue,
  definition: WorkflowStructureNodeDefinition | undefined,
): DiagramStaticDetail[] {
  const provider = readStructureObjectProperty(options, "provider");
  const details: DiagramStaticDetail[] = [];
  if (provider) {
    // One text of all the sources serves two searches: for the call that made the provider, and
    // for a helper that reads the environment.
    const sources = collectStructureSources(provider).join("\n");
    const fields = resolveProviderOptions(definitions, provider, sources);
    details.push({
      title: i18n.t("providerSource"),
      value: describeProviderValue(provider, definitions.variables),
      defaultOpen: true,
    });
    if (fields) {
      const value = describeProviderOptions(fields);
      details.push({ title: i18n.t("providerFields"), value, defaultOpen: true });
    }
    if (isProviderEnvSource(sources)) {
      const title = i18n.t("envFallback");
      // The list of keys is open only where no fields are known, as it is then the best hint at
      // what the provider consists of.
      details.push({ title, value: ENVIRONMENT_KEYS, defaultOpen: !fields });
    }
  }
  // The binding call is looked for even if the options name a provider, so a node may show both,
  // its options first.
  return [...details, ...createProviderCallStaticDetails(definitions, definition)];
}

/** The sections of the call that gives the node its provider, if there is one. */
export function createProviderCallStaticDetails(
  definitions: DiagramDefinitions,
  definition: WorkflowStructureNodeDefinition | undefined,
): DiagramStaticDetail[] {
  // Without a definition there is no place in the source to search from, and the result is an
  // empty list.
  const call = definition && findLLMProviderCallForDefinition(definitions, definition);
  if (!call) return [];
  const describe = (value: StructureValue) => describeProviderValue(value, definitions.variables);
  const binding: DiagramStaticDetail = {
    title: i18n.t("runtimeBindingCall"),
    value: {
      method: call.method,
      location: formatStructureLocation(call.location),
      arguments: call.arguments.map(({ position, source, value }) => ({
        position,
        source: redactSecretSource(source),
        value: describe(value),
      })),
    },
  };
  // The provider is the third argument, after the context and the node's name, as in
  // `getLLMProvider(context, "talk", provider)`. A call without it shows the binding alone.
  const provider = call.arguments[2]?.value;
  if (!provider) return [binding];
  const isFromEnvironment = collectStructureSources(provider).some(isProviderEnvSource);
  const environment = { title: i18n.t("envFallback"), value: ENVIRONMENT_KEYS, defaultOpen: true };
  return [
    { title: i18n.t("providerSource"), value: describe(provider), defaultOpen: true },
    binding,
    ...(isFromEnvironment ? [environment] : []),
  ];
}

/** A node and the call that binds its provider know each other by name, or stand behind each other. */
function findLLMProviderCallForDefinition(
  { nodes, apiCalls }: DiagramDefinitions,
  { configuredName, location: { file, line } }: WorkflowStructureNodeDefinition,
): WorkflowStructureApiCall | undefined {
  const laterLines = Object.values(nodes)
    .filter(({ location }) => location.file === file && location.line > line)
    .map(({ location }) => location.line);
  // For the last node of a file the list is empty and `Math.min` gives Infinity, so its range
  // reaches to the end of the file.
  const nextLine = Math.min(...laterLines);
  const candidates = apiCalls.filter(
    ({ method, location }) =>
      method === "getLLMProvider" &&
      location.file === file &&
      location.line >= line &&
      location.line < nextLine,
  );
  // A node without a configured name skips this search; its undefined name could otherwise count
  // as equal to that of a call whose name can't be read.
  const named =
    configuredName === undefined
      ? undefined
      : candidates.find(
          (call) => readStructureLiteralString(call.arguments[1]?.value) === configuredName,
        );
  // A matching name wins. Without one, a single call in the range is taken, but of two or more
  // none is, since nothing tells which is meant.
  return named ?? (candidates.length === 1 ? candidates[0] : undefined);
}

/** What the provider was made with: the options of the call that made it, or those written out in place. */
function resolveProviderOptions(
  { apiCalls }: DiagramDefinitions,
  provider: WorkflowStructureValue,
  sources: string,
): WorkflowStructureValue | undefined {
  const call = apiCalls.find(
    ({ method, arguments: [options] }) =>
      method === "createLLMProvider" && sources.includes(options?.source ?? ""),
  );
  // Only used if no call was found: an object written in place, or behind a constant, is then
  // itself the set of options. Anything else leaves the fields unknown, and their section is left
  // out.
  const resolved = resolveStructureValue(provider);
  return call?.arguments[0]?.value ?? (resolved?.kind === "object" ? resolved : undefined);
}

/**
 * Fields are described one by one so that their names can mark secrets. Options of another kind,
 * such as a constant, are described as a whole. No variables are passed, so the fields don't
 * repeat definitions.
 */
function describeProviderOptions(options: WorkflowStructureValue): unknown {
  return options.kind === "object"
    ? describeFields(options.value, (value) => describeProviderValue(value))
    : describeProviderValue(options);
}

/**
 * Differs from `describeStructureValue` in two ways: a constant keeps its name even if a literal
 * is behind it, and an expression that reads the environment is shown with the keys it may use. It
 * hands itself to `describeVariable`, so definitions are described in the same way.
 */
function describeProviderValue(value: StructureValue, variables?: StructureVariables): unknown {
  const resolved = resolveStructureValue(value);
  if (value?.kind === "variable") {
    // A variable that is still one after resolving has no known value, and describing it again
    // could recurse without end.
    const isKnown = resolved?.kind !== "variable";
    const known = isKnown ? describeProviderValue(resolved, variables) : undefined;
    return describeVariable(value.name, known, variables, describeProviderValue);
  }
  if (resolved?.kind === "expression" && isProviderEnvSource(resolved.source)) {
    const source = redactSecretSource(resolved.source);
    return { type: "env-provider", source, env: ENVIRONMENT_KEYS };
  }
  return describeStructureValue(value, variables);
}

/** The sources of all functions and expressions inside a value. */
function collectStructureSources(value: StructureValue): string[] {
  // Constants are looked through, and lists and objects are searched at every depth. Literals add
  // nothing: `{ a: 1, b: [f, g] }` with two functions gives the sources of `f` and `g`.
  const resolved = resolveStructureValue(value);
  switch (resolved?.kind) {
    case "function":
    case "expression":
      return [resolved.source];
    case "array":
      return resolved.value.flatMap(collectStructureSources);
    case "object":
      return Object.values(resolved.value).flatMap(collectStructureSources);
    default:
      return [];
  }
}
