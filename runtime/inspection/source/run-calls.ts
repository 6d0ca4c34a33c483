/**
 * The calls by which a workflow runs its nodes, branches and loops, and the tree items that stand for
 * them. Each call is registered once, where the analysis first meets it, and keeps that number.
 */
import {
  isArrayLiteralExpression,
  isArrowFunction,
  isBlock,
  isCallExpression,
  isFunctionExpression,
  isIfStatement,
  isMethodDeclaration,
  isNumericLiteral,
  isObjectLiteralExpression,
  isPropertyAssignment,
  isReturnStatement,
  SyntaxKind,
  type CallExpression,
  type IfStatement,
  type Node,
  type ObjectLiteralExpression,
  type Statement,
} from "typescript/ast";
import { createChecksum } from "../../base/checksum/index.ts";
import type { WorkflowStructureRunCallee } from "../types.ts";
import type {
  SourceIfBranch,
  SourceIfItem,
  SourceLoopItem,
  SourceRunIfBranch,
  SourceRunIfItem,
  WorkflowSourceTreeItem,
  WorkflowStructureCall,
} from "../analysis.ts";
import { createLocation, readSource, type SourceContext } from "./context.ts";
import { describeRunCall, readRunCallee, STEP_NAMES } from "./describe-run-call.ts";
import { findMember, findProperty, readLiteralText, unwrapExpression, walkTree } from "./syntax.ts";

export interface RunCall {
  call: WorkflowStructureCall;
  /** Only of branches and loops: trees hold numbered copies of it. */
  item?: SourceRunIfItem | SourceLoopItem;
}

/** What the walk over the file does with each call. */
export function visitRunCall(context: SourceContext, node: CallExpression): void {
  const callee = readRunCallee(node);
  if (!callee) return;
  const known = context.runCalls.get(node);
  if (!known) {
    registerRunCall(context, node, callee);
  } else if (known.item?.kind === "loop") {
    // A loop that is met again counts its body anew. Only the numbers are needed: describing it
    // again at every depth would make nested loops dear.
    context.treeItemOrder += countNumberedItems(known.item.children);
  }
}

/** Notes with each call's place what tells the call after an edit. A step that is edited itself is another one. */
export function noteCallTexts({ runCalls }: SourceContext): void {
  for (const [text, alike] of Map.groupBy(runCalls.values(), readCallText)) {
    const checksum = createChecksum(text);
    for (const [place, { call }] of alike.entries()) {
      call.location.call = `${checksum} ${place + 1}/${alike.length}`;
    }
  }
}

/** What a formatter changes is no part of it: blanks, and the comma behind the last of several lines. */
function readCallText({ call, item }: RunCall): string {
  const [first, second] = call.arguments;
  const texts = [call.callee, first?.source, second?.source, item?.label];
  return texts.join("\0").replace(/\s+|,(?=\s*[)\]}])/g, "");
}

/** How many numbers a new description of the items takes. The branches of a `runIf` keep theirs. */
function countNumberedItems(items: WorkflowSourceTreeItem[]): number {
  let count = items.length;
  for (const item of items) {
    if (item.kind === "loop") count += countNumberedItems(item.children);
    if (item.kind === "if") {
      for (const branch of item.branches) count += countNumberedItems(branch.children);
    }
  }
  return count;
}

function registerRunCall(
  context: SourceContext,
  node: CallExpression,
  callee: WorkflowStructureRunCallee,
): RunCall {
  const { structureCalls } = context.analysis;
  const call = describeRunCall(context, node, callee, structureCalls.length + 1);
  structureCalls.push(call);
  const { order, output } = call;
  if (output.kind === "variable") {
    context.outputVariables.set(output.name, {
      kind: "node-output",
      callOrder: order,
      nodeId: call.nodeRef,
      variable: output.name,
    });
  }
  const runCall: RunCall = { call };
  context.runCalls.set(node, runCall);
  if (callee === "runIf") runCall.item = describeRunIf(context, node, call);
  if (callee === "runFor" || callee === "runWhile") {
    runCall.item = describeLoop(context, node, call, STEP_NAMES[callee]);
  }
  return runCall;
}

function describeRunIf(
  context: SourceContext,
  node: CallExpression,
  call: WorkflowStructureCall,
): SourceRunIfItem {
  const options = readOptions(node);
  return {
    kind: "run-if",
    ...describeControlFlow(call, options),
    branches: options ? describeRunIfBranches(context, options) : [],
  };
}

function describeLoop(
  context: SourceContext,
  node: CallExpression,
  call: WorkflowStructureCall,
  source: SourceLoopItem["source"],
): SourceLoopItem {
  const options = readOptions(node);
  const readOptionSource = (name: string) => {
    const property = options && findProperty(options, name);
    return property && readSource(context, property.initializer);
  };
  const limit = options && findProperty(options, "maxIterations")?.initializer;
  return {
    kind: "loop",
    source,
    ...describeControlFlow(call, options),
    condition: source === "run-while" ? readOptionSource("condition") : undefined,
    items: source === "run-for" ? readOptionSource("items") : undefined,
    maxIterations: limit && isNumericLiteral(limit) ? Number(limit.text) : undefined,
    children: describeRunMember(context, options),
  };
}

function readOptions({ arguments: args }: CallExpression): ObjectLiteralExpression | undefined {
  const options = args[2] && unwrapExpression(args[2]);
  return options && isObjectLiteralExpression(options) ? options : undefined;
}

/** What branches and loops have in common; the item's own number comes with its place in a tree. */
function describeControlFlow(
  { order, location, arguments: args, input, output }: WorkflowStructureCall,
  options: ObjectLiteralExpression | undefined,
) {
  return {
    order: 0,
    callOrder: order,
    callId: `call_${order}`,
    label: options && readTextProperty(options, "name"),
    location,
    arguments: args,
    input,
    output,
  };
}

function readTextProperty(object: ObjectLiteralExpression, name: string): string | undefined {
  return readLiteralText(findProperty(object, name)?.initializer);
}

function describeRunIfBranches(
  context: SourceContext,
  options: ObjectLiteralExpression,
): SourceRunIfBranch[] {
  const branches: SourceRunIfBranch[] = [];
  const list = findProperty(options, "branches")?.initializer;
  if (list && isArrayLiteralExpression(list)) {
    for (const [position, element] of list.elements.entries()) {
      const branch = unwrapExpression(element);
      if (!isObjectLiteralExpression(branch)) continue;
      const condition = findProperty(branch, "condition")?.initializer;
      branches.push({
        kind: position === 0 ? "if" : "else-if",
        label: readTextProperty(branch, "label"),
        description: readTextProperty(branch, "description"),
        condition: condition && readSource(context, condition),
        location: createLocation(context, branch),
        children: describeRunMember(context, branch),
      });
    }
  }
  const otherwise = findProperty(options, "else")?.initializer;
  const branch = otherwise && unwrapExpression(otherwise);
  if (branch && isObjectLiteralExpression(branch)) {
    branches.push({
      kind: "else",
      label: readTextProperty(branch, "label") ?? "else",
      description: readTextProperty(branch, "description"),
      location: createLocation(context, branch),
      children: describeRunMember(context, branch),
    });
  }
  return branches;
}

/** What the function `run` of a branch or loop does; one that is declared elsewhere is not followed. */
function describeRunMember(
  context: SourceContext,
  object: ObjectLiteralExpression | undefined,
): WorkflowSourceTreeItem[] {
  const member = object && findMember(object, "run");
  if (!member) return [];
  if (isMethodDeclaration(member)) return describeBody(context, member.body);
  const value = isPropertyAssignment(member) && unwrapExpression(member.initializer);
  return value && (isArrowFunction(value) || isFunctionExpression(value))
    ? describeBody(context, value.body)
    : [];
}

export function describeBody(
  context: SourceContext,
  body: Node | undefined,
): WorkflowSourceTreeItem[] {
  if (!body) return [];
  return isBlock(body) ? describeStatement(context, body) : collectCallTreeItems(context, body);
}

function describeStatement(context: SourceContext, statement: Statement): WorkflowSourceTreeItem[] {
  if (isBlock(statement)) {
    return statement.statements.flatMap((inner) => describeStatement(context, inner));
  }
  const start = (isReturnStatement(statement) && statement.expression) || statement;
  return collectCallTreeItems(context, start);
}

function describeIf(context: SourceContext, statement: IfStatement): SourceIfItem {
  const order = (context.treeItemOrder += 1);
  const branches: SourceIfBranch[] = [];
  let rest: Statement | undefined = statement;
  while (rest && isIfStatement(rest)) {
    branches.push({
      kind: rest === statement ? "if" : "else-if",
      condition: readSource(context, rest.expression),
      location: createLocation(context, rest),
      children: describeStatement(context, rest.thenStatement),
    });
    rest = rest.elseStatement;
  }
  if (rest) {
    branches.push({
      kind: "else",
      location: createLocation(context, rest),
      children: describeStatement(context, rest),
    });
  }
  return {
    kind: "if",
    order,
    condition: readSource(context, statement.expression),
    location: createLocation(context, statement),
    branches,
  };
}

/** Functions that a body only declares or hands on are not part of its sequence. */
const TRAVERSAL_BOUNDARIES = new Set([
  SyntaxKind.FunctionDeclaration,
  SyntaxKind.FunctionExpression,
  SyntaxKind.ArrowFunction,
  SyntaxKind.MethodDeclaration,
  SyntaxKind.Constructor,
  SyntaxKind.ClassDeclaration,
]);

function collectCallTreeItems(context: SourceContext, start: Node): WorkflowSourceTreeItem[] {
  const items: WorkflowSourceTreeItem[] = [];
  walkTree(start, (node) => {
    if (node !== start && TRAVERSAL_BOUNDARIES.has(node.kind)) return false;
    if (isIfStatement(node)) {
      items.push(describeIf(context, node));
      return false;
    }
    const callee = isCallExpression(node) ? readRunCallee(node) : undefined;
    if (callee) items.push(placeRunCall(context, node as CallExpression, callee));
    return !callee;
  });
  return items;
}

/** Makes the item of a run call for its place in a tree. */
function placeRunCall(
  context: SourceContext,
  node: CallExpression,
  callee: WorkflowStructureRunCallee,
): WorkflowSourceTreeItem {
  let runCall = context.runCalls.get(node);
  if (!runCall) {
    runCall = registerRunCall(context, node, callee);
  } else if (runCall.item?.kind === "loop") {
    runCall.item.children = describeRunMember(context, readOptions(node));
  }
  const { call, item } = runCall;
  const order = (context.treeItemOrder += 1);
  return item ? { ...item, order } : { ...call, kind: "call", order, callOrder: call.order };
}
