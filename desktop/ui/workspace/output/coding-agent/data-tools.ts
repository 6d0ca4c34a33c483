/** What the tools do that work with the data of Orvanta. Each takes its action as one of its arguments. */
import {
  appendOpenCodeTarget,
  openCodeAction,
  readFirstString,
  readString,
  type ActivityStatus,
} from "../presentation/index.ts";

type Input = Record<string, unknown>;

/**
 * Lower-cased so that "SEARCH" and "search" take the same branch. Without an action the result is
 * undefined, which ends in the fallback of each summary below.
 */
function readAction(input: Input): string | undefined {
  return readString(input["action"])?.toLowerCase();
}

/**
 * Tells actions on one document with its title or, failing that, its id. A search names its query
 * instead, and a missing or unknown action is told as listing, without a target.
 */
export function createKnowledgeSummary(input: Input, status: ActivityStatus): string {
  const document = readFirstString(input, "title", "documentId", "document_id");
  // The parameter type is taken from openCodeAction itself, so a mistyped action name fails at
  // compile time.
  const tell = (action: Parameters<typeof openCodeAction>[0]) =>
    appendOpenCodeTarget(openCodeAction(action, status), document);
  switch (readAction(input)) {
    case "search": {
      const query = readString(input["query"]);
      return query
        ? openCodeAction("searchKnowledgeQuery", status, { query })
        : openCodeAction("searchKnowledge", status);
    }
    case "create":
      return tell("createKnowledge");
    case "edit":
      return tell("editKnowledge");
    case "delete":
      return tell("deleteKnowledge");
    case "get":
    case "read_lines":
      return tell("readKnowledge");
    default:
      return openCodeAction("listKnowledge", status);
  }
}

/**
 * Works like the knowledge summary, except that the id of a memory goes before its title.
 */
export function createMemorySummary(input: Input, status: ActivityStatus): string {
  const memory = readFirstString(input, "memoryId", "memory_id", "title");
  const tell = (action: Parameters<typeof openCodeAction>[0]) =>
    appendOpenCodeTarget(openCodeAction(action, status), memory);
  switch (readAction(input)) {
    case "search": {
      const query = readString(input["query"]);
      return query
        ? openCodeAction("searchMemoryQuery", status, { query })
        : openCodeAction("searchMemory", status);
    }
    case "remember":
      return tell("saveMemory");
    case "forget":
      return tell("removeMemory");
    case "get":
      return tell("readMemory");
    default:
      return openCodeAction("listMemories", status);
  }
}

export function createKvSummary(input: Input, status: ActivityStatus): string {
  // Empty parts are filtered out before joining: scope "run" and key "k" give "run k", and a key
  // alone gives "k" without a leading space.
  const target = [readString(input["scope"]), readString(input["key"])].filter(Boolean).join(" ");
  // Just "set" is told as an update; a missing or different action is told as a read.
  const action = readAction(input) === "set" ? "updateKv" : "readKv";
  return appendOpenCodeTarget(openCodeAction(action, status), target);
}

/**
 * The const assertion keeps the values as literal types instead of widening them to string.
 */
const CONFIGURATION_ACTIONS = {
  create: "createConfiguration",
  update: "updateConfiguration",
  delete: "deleteConfiguration",
} as const;

export function createConfigurationSummary(input: Input, status: ActivityStatus): string {
  const action = readAction(input);
  // These comparisons also narrow the action to the three keys of CONFIGURATION_ACTIONS, so the
  // lookup below cannot miss. A new key in that table needs its comparison here.
  if (action !== "create" && action !== "update" && action !== "delete") {
    return openCodeAction("readConfigurations", status);
  }
  const configuration = readFirstString(input, "configurationName", "configurationId", "name");
  return appendOpenCodeTarget(openCodeAction(CONFIGURATION_ACTIONS[action], status), configuration);
}
