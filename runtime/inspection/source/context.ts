import path from "node:path";
import type { Node, SourceFile } from "typescript/ast";
import type {
  WorkflowStructureArgument,
  WorkflowStructureLocation,
  WorkflowStructureReference,
  WorkflowStructureValue,
  WorkflowStructureViolationType,
} from "../types.ts";
import { createEmptyAnalysis, type WorkflowSourceAnalysis } from "../analysis.ts";
import type { RunCall } from "./run-calls.ts";

/**
 * One file under analysis, with what the walk has met so far. Names are known only to the source
 * that follows them, so each reader sees these tables as they stand at its place in the file.
 */
export interface SourceContext {
  filePath: string;
  /** The path that locations name. */
  relativePath: string;
  sourceFile: SourceFile;
  analysis: WorkflowSourceAnalysis;
  /** Top-level constants by name. */
  constants: Map<string, WorkflowStructureValue>;
  /** Standard node names by node id. */
  standardNames: Map<string, string>;
  /** First parameters of `run` methods. */
  workflowInputs: Set<string>;
  /** The run call whose result a variable holds. */
  outputVariables: Map<string, WorkflowStructureReference>;
  runCalls: Map<Node, RunCall>;
  /** Arguments that were described before: a run call is listed as a call of the API, too. */
  staticArguments: Map<Node, WorkflowStructureArgument<WorkflowStructureValue>>;
  /** Number of the tree item that was made last. */
  treeItemOrder: number;
}

export function createSourceContext(
  cwd: string,
  filePath: string,
  sourceFile: SourceFile,
): SourceContext {
  return {
    filePath,
    relativePath: path.relative(cwd, filePath),
    sourceFile,
    analysis: createEmptyAnalysis(),
    constants: new Map(),
    standardNames: new Map(),
    workflowInputs: new Set(),
    outputVariables: new Map(),
    runCalls: new Map(),
    staticArguments: new Map(),
    treeItemOrder: 0,
  };
}

export function createLocation(
  { relativePath, sourceFile }: SourceContext,
  node: Node,
): WorkflowStructureLocation {
  const start = node.getStart(sourceFile);
  const { line, character } = sourceFile.getLineAndCharacterOfPosition(start);
  return { file: relativePath, line: line + 1, column: character + 1 };
}

/** The text of a node without the comments and blanks before it. */
export function readSource({ sourceFile }: SourceContext, node: Node): string {
  return node.getText(sourceFile);
}

export function addWarning(context: SourceContext, message: string, node: Node): void {
  context.analysis.structureWarnings.push({ message, location: createLocation(context, node) });
}

export function addViolation(
  context: SourceContext,
  type: WorkflowStructureViolationType,
  name: string,
  message: string,
  node: Node,
): void {
  context.analysis.executorConfigurationViolations.push({
    type,
    name,
    message,
    locations: [createLocation(context, node)],
  });
}
