/** Reads the syntax tree of one source file in a single walk, every node before its children. */
import {
  SyntaxKind,
  type CallExpression,
  type InterfaceDeclaration,
  type MethodDeclaration,
  type SourceFile,
  type TypeAliasDeclaration,
} from "typescript/ast";
import type { WorkflowScript } from "../scripts.ts";
import type { AnalyzedModule } from "../analysis.ts";
import { WORKFLOW_RUNTIME_API_NAMES } from "./api-names.ts";
import { createLocation, createSourceContext, type SourceContext } from "./context.ts";
import { collectNamedDeclaration, collectVariable } from "./declarations.ts";
import { collectExecutor } from "./executor.ts";
import { collectWorkflowModuleBindings } from "./module-bindings.ts";
import { collectNode } from "./nodes.ts";
import { collectOutputType } from "./output-types.ts";
import { readSyntaxTrees } from "./parser.ts";
import { describeUsedOutputRef } from "./references.ts";
import { noteCallTexts, visitRunCall } from "./run-calls.ts";
import { collectWorkflowInputName, describeRunTree, isRunMethod } from "./run-trees.ts";
import { readWorkflowApiName, walkTree } from "./syntax.ts";
import { describeStaticArgument } from "./values.ts";
import { collectWorkflowDefinition } from "./workflow-definitions.ts";

/**
 * Every script gets an analysis of its own. cwd only shortens the paths in locations; filePath
 * stays as the script gave it, because modules are looked up by it.
 */
export function analyzeScripts(cwd: string, scripts: WorkflowScript[]): AnalyzedModule[] {
  return readSyntaxTrees(scripts, (tree, { path }) => analyzeSourceFile(cwd, path, tree));
}

/**
 * Works in steps that build on each other: the walk fills the tables of the context, then the
 * texts of the calls are noted, and only then are the run trees described from what was gathered.
 */
function analyzeSourceFile(cwd: string, filePath: string, sourceFile: SourceFile): AnalyzedModule {
  const context = createSourceContext(cwd, filePath, sourceFile);
  const runMethods: MethodDeclaration[] = [];

  walkTree(sourceFile, (node) => {
    const { kind } = node;
    if (kind < FIRST_KIND_WITH_CHILDREN) return false;
    // The reader runs before the decision whether to go deeper, so an interface is still recorded
    // although nothing below it is visited.
    READERS.get(kind)?.(context, node);
    if (isRunMethod(node)) {
      // The input name must be known before the walk enters the body of the method, since readers
      // use the tables as they stand at that moment.
      collectWorkflowInputName(context, node);
      runMethods.push(node);
    }
    return !isWithoutCode(kind);
  });

  noteCallTexts(context);
  // Trees come last: only now every call has its number.
  for (const method of runMethods) {
    const tree = describeRunTree(context, method);
    if (tree) context.analysis.structureTrees.push(tree);
  }
  // Bindings are read apart from the walk, which does not go below import and export declarations.
  return {
    filePath,
    analysis: context.analysis,
    bindings: collectWorkflowModuleBindings(sourceFile),
    start: createLocation(context, sourceFile),
  };
}

/** Half of all nodes are names, literals and keywords, which nothing is read from on its own. */
const FIRST_KIND_WITH_CHILDREN = SyntaxKind.FirstNode;

/** Below types and imports there is nothing to read, and real sources are full of them. */
function isWithoutCode(kind: SyntaxKind): boolean {
  // Interfaces and type aliases are declarations and lie outside the range of type nodes, so the
  // set has to name them.
  return (kind >= FIRST_TYPE_KIND && kind <= LAST_TYPE_KIND) || DECLARATIONS_WITHOUT_CODE.has(kind);
}

const FIRST_TYPE_KIND = SyntaxKind.FirstTypeNode;
const LAST_TYPE_KIND = SyntaxKind.LastTypeNode;
/**
 * An ExportDeclaration is a list such as export { a } from "./b.ts". An exported constant or
 * function has a kind of its own, so its code is still walked.
 */
const DECLARATIONS_WITHOUT_CODE = new Set([
  SyntaxKind.ImportDeclaration,
  SyntaxKind.ExportDeclaration,
  SyntaxKind.InterfaceDeclaration,
  SyntaxKind.TypeAliasDeclaration,
]);

/** What is read from a node before its children are visited. */
const READERS = new Map<SyntaxKind, (context: SourceContext, node: any) => void>([
  [SyntaxKind.VariableDeclaration, collectVariable],
  [SyntaxKind.InterfaceDeclaration, collectType],
  [SyntaxKind.TypeAliasDeclaration, collectType],
  [SyntaxKind.FunctionDeclaration, collectNamedDeclaration],
  [SyntaxKind.ClassDeclaration, collectNamedDeclaration],
  [SyntaxKind.EnumDeclaration, collectNamedDeclaration],
  [SyntaxKind.MethodDeclaration, collectNamedDeclaration],
  [SyntaxKind.PropertyDeclaration, collectNamedDeclaration],
  [SyntaxKind.GetAccessor, collectNamedDeclaration],
  [SyntaxKind.SetAccessor, collectNamedDeclaration],
  [SyntaxKind.CallExpression, visitCall],
]);

/**
 * A type is recorded twice: as a declared name, for the search for duplicates, and as a possible
 * output type, which the rules later compare with the name expected for the workflow.
 */
function collectType(
  context: SourceContext,
  declaration: InterfaceDeclaration | TypeAliasDeclaration,
): void {
  collectNamedDeclaration(context, declaration);
  collectOutputType(context, declaration);
}

function visitCall(context: SourceContext, call: CallExpression): void {
  const name = readWorkflowApiName(call);
  // Leaving here skips only this call; the walk still visits its callee and arguments, where
  // further calls may stand.
  if (name === undefined) return;
  if (name === "defineWorkflow") collectWorkflowDefinition(context, call);
  collectNode(context, call, name);
  visitRunCall(context, call);
  // Comes after visitRunCall, because it looks the call up among the run calls to reuse the
  // location found there.
  collectApiCall(context, call, name);
  if (name === "defineExecutor" || name === "defineWorkflowExecutor") {
    collectExecutor(context, call);
  }
}

function collectApiCall(context: SourceContext, call: CallExpression, method: string): void {
  if (!WORKFLOW_RUNTIME_API_NAMES.has(method)) return;
  const { structureApiCalls } = context.analysis;
  // Numbers start at 1 in each source and follow the walk: with two calls in the list the next
  // gets 3, and a call within the arguments of another comes after it.
  structureApiCalls.push({
    order: structureApiCalls.length + 1,
    method,
    location: context.runCalls.get(call)?.call.location ?? createLocation(context, call),
    arguments: Array.from(call.arguments, (argument, position) =>
      describeStaticArgument(context, argument, position),
    ),
    output: describeUsedOutputRef(call),
  });
}
