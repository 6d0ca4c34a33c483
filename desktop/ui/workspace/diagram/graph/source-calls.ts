/** The calls that run the steps of a workflow, with what its source tells of their executions. */
import type { WorkflowStructureApiCall } from "orvanta";
import type { RunNodeReport } from "../../../model/runs/index.ts";
import { readOwnName, type DiagramDefinitions } from "../details/index.ts";
import {
  formatStructureLocation,
  readStructureLiteralString,
  readStructureObjectProperty,
  resolveStructureValue,
  type StructureValue,
} from "../texts/index.ts";

export interface SourceCall extends ExecutionNames {
  file: string;
  /** The file with line and column. */
  place: string;
  kind: RunNodeReport["kind"];
  /** Which workflow is called, where the source tells that. */
  workflowNames?: string[];
}

/** How executions are called. What only a run knows is missing. */
interface ExecutionNames {
  standardName?: string;
  titles?: string[];
}

/** Whether the execution may be one of the call's. What only one of them tells speaks for neither. */
export function mayBeOf(call: SourceCall, execution: RunNodeReport): boolean {
  const { kind, standardName, titles } = call;
  const title = execution.metadata?.title;
  return (
    kind === execution.kind &&
    (standardName === undefined || standardName === execution.name) &&
    (!titles || typeof title !== "string" || titles.includes(title))
  );
}

/** The calls that take no node, with the names that the runtime gives them. */
const CONTROL_FLOW: Record<string, { standardName: string; title: string }> = {
  runIf: { standardName: "run-if", title: "Run if" },
  runFor: { standardName: "run-for", title: "Run for" },
  runWhile: { standardName: "run-while", title: "Run while" },
};

const NODE_KINDS: Record<string, RunNodeReport["kind"]> = {
  runNode: "node",
  runStreamNode: "stream-node",
};

export function readSourceCalls(definitions: DiagramDefinitions): SourceCall[] {
  const readNames = createNameReader(definitions);
  return definitions.apiCalls.flatMap(({ method, location, arguments: args }): SourceCall | [] => {
    const at = { file: location.file, place: formatStructureLocation(location) };
    const [target, , options, workflowOptions] = args.map(({ value }) => value);
    if (method === "runWorkflow") {
      const workflowNames = readNames(target).titles;
      const titles = readTitles(workflowOptions, workflowNames);
      return { ...at, kind: "branch-node", standardName: "run-workflow", titles, workflowNames };
    }
    const flow = CONTROL_FLOW[method];
    if (flow) {
      const { standardName, title } = flow;
      const titles = readTitles(options, [title]);
      return { ...at, kind: "branch-node", standardName, titles };
    }
    const kind = NODE_KINDS[method];
    return kind ? { ...at, kind, ...readNames(target) } : [];
  });
}

/** Follows a constant to the node or workflow that it holds, also one of another file. */
function createNameReader(definitions: DiagramDefinitions) {
  const { nodes, apiCalls, variables } = definitions;
  const makers = new Map<string, WorkflowStructureApiCall[]>();
  for (const call of apiCalls) {
    const { method, output } = call;
    if (output?.kind !== "variable" || !/^(create|define)/.test(method)) continue;
    makers.set(output.name, [...(makers.get(output.name) ?? []), call]);
  }
  const factories = new Map(
    Object.values(nodes).map(({ factory, standardName }) => [factory, standardName]),
  );
  return (value: StructureValue): ExecutionNames => {
    const name = value?.kind === "variable" ? readOwnName(definitions, value.name) : "";
    const [maker, other] = makers.get(name) ?? [];
    // Two files may give the same name to different nodes.
    if (other) return {};
    if (maker) return readMadeNames(maker, factories.get(maker.method));
    const node = resolveStructureValue(value);
    const ownNode = node?.kind === "object" ? node : variables[name]?.value;
    const readText = (field: string) =>
      readStructureLiteralString(readStructureObjectProperty(ownNode, field));
    return { standardName: readText("standardName") ?? readText("name") };
  };
}

/** What the runtime calls nodes without a name, where that is not their standard name. */
const UNNAMED_TITLES: Record<string, string> = {
  createDetailsOutputNode: "Details Output",
  createTimerNode: "Timer",
  createUserInputNode: "User input",
};

function readMadeNames(
  { method, arguments: [argument] }: WorkflowStructureApiCall,
  standardName: string | undefined,
): ExecutionNames {
  const unnamed = UNNAMED_TITLES[method] ?? standardName;
  // The name and the title of such a node are no title of its executions.
  const options =
    method === "createDetailsOutputNode"
      ? readStructureObjectProperty(argument?.value, "metadata")
      : argument?.value;
  return { standardName, titles: readTitles(options, unnamed ? [unnamed] : undefined) };
}

/** What the options may make of the title; `unnamed` where they say nothing. */
function readTitles(options: StructureValue, unnamed: string[] | undefined): string[] | undefined {
  if (!options) return unnamed;
  const resolved = resolveStructureValue(options);
  if (resolved?.kind !== "object") return undefined;
  const { name, title, metadata, ...others } = resolved.value;
  if (Object.keys(others).some((field) => field.startsWith("..."))) return undefined;
  const ownTitle =
    metadata &&
    (resolveStructureValue(metadata)?.kind === "object"
      ? readStructureObjectProperty(metadata, "title")
      : metadata);
  const given = [name, title, ownTitle].filter((value) => value !== undefined);
  const titles = given.flatMap((value) => readStructureLiteralString(value)?.trim() ?? []);
  if (titles.length < given.length) return undefined;
  return titles.length > 0 ? titles : unnamed;
}
