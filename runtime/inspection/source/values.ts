/** The static evaluator: what an expression says without being run. */
import {
  isCallExpression,
  isMethodDeclaration,
  isPropertyAccessExpression,
  isPropertyAssignment,
  isShorthandPropertyAssignment,
  isSpreadAssignment,
  SyntaxKind,
  type ArrayLiteralExpression,
  type Expression,
  type Identifier,
  type NumericLiteral,
  type ObjectLiteralExpression,
} from "typescript/ast";
import { toRecord } from "../records.ts";
import type { WorkflowStructureArgument, WorkflowStructureValue } from "../types.ts";
import { readSource, type SourceContext } from "./context.ts";
import { readLiteralText, readMemberName, unwrapExpression } from "./syntax.ts";

/**
 * Recurses into lists and objects, and what it can't read ends as its source text, so one
 * unreadable element doesn't spoil the values around it. Wrappers come off first: `("a" as
 * const)!` is read as "a", and `(1 + 2)` is kept as `1 + 2`.
 */
export function evaluateExpression(
  context: SourceContext,
  wrapped: Expression,
): WorkflowStructureValue {
  const expression = unwrapExpression(wrapped);
  switch (expression.kind) {
    case SyntaxKind.StringLiteral:
    case SyntaxKind.NoSubstitutionTemplateLiteral:
      return { kind: "literal", value: readLiteralText(expression)! };
    case SyntaxKind.NumericLiteral:
      // A sign is not part of the literal: `-1` is a prefix expression and goes to the default
      // case as source.
      return { kind: "literal", value: Number((expression as NumericLiteral).text) };
    case SyntaxKind.TrueKeyword:
      return { kind: "literal", value: true };
    case SyntaxKind.FalseKeyword:
      return { kind: "literal", value: false };
    case SyntaxKind.NullKeyword:
      return { kind: "literal", value: null };
    case SyntaxKind.ArrayLiteralExpression: {
      const { elements } = expression as ArrayLiteralExpression;
      // Holes and spreads have no case of their own but still take a place: `[1, , ...letters]`
      // gives three entries, the hole as an expression with an empty source.
      return {
        kind: "array",
        value: Array.from(elements, (element) => evaluateExpression(context, element)),
      };
    }
    case SyntaxKind.ObjectLiteralExpression:
      return evaluateObjectLiteral(context, expression as ObjectLiteralExpression);
    case SyntaxKind.ArrowFunction:
    case SyntaxKind.FunctionExpression:
      return { kind: "function", source: readSource(context, expression) };
    case SyntaxKind.Identifier:
      return evaluateVariable(context, (expression as Identifier).text);
    default:
      return (
        evaluateJoinCall(context, expression) ?? {
          kind: "expression",
          source: readSource(context, expression),
        }
      );
  }
}

export function describeStaticArgument(
  context: SourceContext,
  argument: Expression,
  position: number,
): WorkflowStructureArgument<WorkflowStructureValue> {
  // The node itself is the key. A later call gets the same object, with the position and the
  // constants of the first call, and a change made to it would show to the other holders.
  const known = context.staticArguments.get(argument);
  if (known) return known;
  const source = readSource(context, argument);
  const described = { position, source, value: evaluateExpression(context, argument) };
  context.staticArguments.set(argument, described);
  return described;
}

/** There is no scoping: any variable stands for the top-level constant of its name. */
function evaluateVariable({ constants }: SourceContext, name: string): WorkflowStructureValue {
  // Looked up at the moment of evaluation: a constant that is not in the map by then leaves
  // `resolved` undefined.
  return { kind: "variable", name, resolved: constants.get(name) };
}

function evaluateObjectLiteral(
  context: SourceContext,
  object: ObjectLiteralExpression,
): WorkflowStructureValue {
  // A repeated name keeps its first place and takes its last value, as at run time: `{ a: 1, b: 2,
  // a: 3 }` gives a = 3, then b.
  const members = new Map<string, WorkflowStructureValue>();
  for (const member of object.properties) {
    if (isSpreadAssignment(member)) {
      // A spread has no name, so its key is made from the number of members so far: after `a`
      // alone it is "...2", and after a, that spread and `b` the next one is "...4".
      members.set(`...${members.size + 1}`, {
        kind: "expression",
        source: readSource(context, member),
      });
      continue;
    }
    const name = readMemberName(member);
    // Members without a readable name, such as `[c]: 4`, are left out. So are getters, which match
    // none of the branches below.
    if (name === undefined) continue;
    if (isPropertyAssignment(member)) {
      members.set(name, evaluateExpression(context, member.initializer));
    } else if (isMethodDeclaration(member)) {
      members.set(name, { kind: "function", source: readSource(context, member) });
    } else if (isShorthandPropertyAssignment(member)) {
      members.set(name, evaluateVariable(context, name));
    }
  }
  // The record has to hold `__proto__` as an ordinary key, which a test expects; plain assignment
  // to an object literal would set its prototype instead.
  return { kind: "object", value: toRecord(members) };
}

/** Long prompts are often written as a list of lines that is joined at once. */
function evaluateJoinCall(
  context: SourceContext,
  call: Expression,
): WorkflowStructureValue | undefined {
  if (!isCallExpression(call) || !isPropertyAccessExpression(call.expression)) return undefined;
  const { expression: receiver, name } = call.expression;
  if (name.text !== "join") return undefined;
  let list = evaluateExpression(context, receiver);
  // One step only: `alias` resolves to the variable `letters`, which is not a list, so
  // `alias.join()` stays an expression.
  if (list.kind === "variable" && list.resolved) list = list.resolved;
  if (list.kind !== "array") return undefined;

  const texts: string[] = [];
  for (const element of list.value) {
    // A single element that is not plain text, even a number, leaves the whole call to be kept as
    // source.
    if (element.kind !== "literal" || typeof element.value !== "string") return undefined;
    texts.push(element.value);
  }
  return { kind: "literal", value: texts.join(readLiteralText(call.arguments[0]) ?? ",") };
}
