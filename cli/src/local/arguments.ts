import path from "node:path";
import {
  parseToolPermissionPoliciesJson,
  type WorkflowToolPermissionPolicyMap,
  type WorkflowUserInputResolved,
} from "orvanta/runner";
import { createCliError } from "../cli-error.ts";
import { parseResolvedUserInputs } from "./user-inputs.ts";

/** What the arguments after the command word ask for. */
interface ParsedWorkflowArgs {
  /** Absolute path of the project folder. */
  workflowDir: string;
  /** What the workflow itself receives. */
  args: string[];
  json: boolean;
  runId?: string;
  /** In place of what the project's folder tells. */
  workflowName?: string;
  entrypointId?: string;
  conversationId?: string;
  fileStoreDir?: string;
  /** What the run had used when it asked its question. */
  earlierTokenUsage?: unknown;
  resolvedUserInputs: WorkflowUserInputResolved[];
  toolPermissionPolicies?: WorkflowToolPermissionPolicyMap;
}

type ValueOption = (parsed: ParsedWorkflowArgs, value: string) => void;

const VALUE_OPTIONS = new Map<string, ValueOption>([
  ["--run-id", (parsed, value) => (parsed.runId = value)],
  ["--workflow-name", (parsed, value) => (parsed.workflowName = value)],
  ["--entrypoint", (parsed, value) => (parsed.entrypointId = value)],
  ["--conversation-id", (parsed, value) => (parsed.conversationId = value)],
  ["--file-store-dir", (parsed, value) => (parsed.fileStoreDir = value)],
  ["--token-usage-json", (parsed, value) => (parsed.earlierTokenUsage = JSON.parse(value))],
  [
    "--resolved-user-inputs-json",
    (parsed, value) => (parsed.resolvedUserInputs = parseResolvedUserInputs(value)),
  ],
  [
    "--tool-permissions-json",
    (parsed, value) => (parsed.toolPermissionPolicies = parseToolPermissionPoliciesJson(value)),
  ],
]);

/**
 * Options stand anywhere before "--"; whatever is no option of ours belongs to the workflow, apart
 * from a first word that names the project folder.
 */
export function parseWorkflowArgs(args: string[], { json }: { json: boolean }): ParsedWorkflowArgs {
  const parsed: ParsedWorkflowArgs = {
    workflowDir: process.cwd(),
    args: [],
    json,
    resolvedUserInputs: [],
  };
  const positional: string[] = [];
  for (let index = 0; index < args.length; index += 1) {
    const argument = args[index]!;
    if (argument === "--") {
      positional.push(...args.slice(index));
      break;
    }
    const readValue = VALUE_OPTIONS.get(argument);
    if (readValue) {
      const value = args[++index];
      if (value === undefined) throw createCliError("missingOptionValue", { name: argument });
      readValue(parsed, value);
    } else if (argument === "--json") {
      parsed.json = true;
    } else {
      positional.push(argument);
    }
  }
  if (positional[0] !== undefined && !positional[0].startsWith("-")) {
    parsed.workflowDir = path.resolve(positional.shift()!);
  }
  const separator = positional.indexOf("--");
  parsed.args = separator < 0 ? positional : positional.toSpliced(separator, 1);
  return parsed;
}
