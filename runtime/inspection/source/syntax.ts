/** Small questions to the syntax tree that every reader of a source asks. */
import {
  isAsExpression,
  isAwaitExpression,
  isIdentifier,
  isNonNullExpression,
  isNoSubstitutionTemplateLiteral,
  isNumericLiteral,
  isObjectLiteralExpression,
  isParenthesizedExpression,
  isPropertyAccessExpression,
  isPropertyAssignment,
  isSatisfiesExpression,
  isStringLiteral,
  isTypeAssertion,
  isVariableDeclaration,
  SyntaxKind,
  type CallExpression,
  type Expression,
  type Node,
  type ObjectLiteralElementLike,
  type ObjectLiteralExpression,
  type PropertyAssignment,
} from "typescript/ast";

/**
 * Visits a node and all below it, parents first; `visit` tells whether to go deeper. Sources that a
 * program wrote may chain thousands of operators, each inside the next: that many calls within calls
 * would exhaust the stack.
 */
export function walkTree(root: Node, visit: (node: Node) => boolean): void {
  const pending = [root];
  for (let node = pending.pop(); node; node = pending.pop()) {
    if (!visit(node)) continue;
    const children: Node[] = [];
    node.forEachChild((child) => void children.push(child));
    for (const child of children.reverse()) pending.push(child);
  }
}

type TransparentWrapper = Expression & { readonly expression: Expression };

/** Parentheses and type annotations of an expression change nothing about its value. */
function isTransparentWrapper(node: Node): node is TransparentWrapper {
  return (
    isParenthesizedExpression(node) ||
    isAsExpression(node) ||
    isTypeAssertion(node) ||
    isNonNullExpression(node) ||
    isSatisfiesExpression(node)
  );
}

export function unwrapExpression(expression: Expression): Expression {
  return isTransparentWrapper(expression) ? unwrapExpression(expression.expression) : expression;
}

/** The outermost expression that only wraps the given one. */
export function seeThroughWrappers(node: Node): Node {
  return isTransparentWrapper(node.parent) ? seeThroughWrappers(node.parent) : node;
}

/** The variable whose declaration an expression initialises, awaited or not. */
export function readAssignedVariableName(expression: Node): string | undefined {
  const { parent } = expression;
  if (isAwaitExpression(parent) || isTransparentWrapper(parent)) {
    return readAssignedVariableName(parent);
  }
  const isInitializer = isVariableDeclaration(parent) && parent.initializer === expression;
  return isInitializer && isIdentifier(parent.name) ? parent.name.text : undefined;
}

/** The member of the global `workflow` object that is called. */
export function readWorkflowApiName({ expression }: CallExpression): string | undefined {
  if (!isPropertyAccessExpression(expression) || !isIdentifier(expression.name)) return undefined;
  const receiver = expression.expression;
  return isIdentifier(receiver) && receiver.text === "workflow" ? expression.name.text : undefined;
}

/** The text of a literal as it is written; type annotations around it hide it. */
export function readLiteralText(expression: Node | undefined): string | undefined {
  return expression && (isStringLiteral(expression) || isNoSubstitutionTemplateLiteral(expression))
    ? expression.text
    : undefined;
}

/** The text that names a member; computed and private names have none. */
export function readMemberName(member: Node): string | undefined {
  const { name } = member as Node & { readonly name?: Node };
  return name && (isIdentifier(name) || isStringLiteral(name) || isNumericLiteral(name))
    ? name.text
    : undefined;
}

/** The first member `name: value`, whether the name is quoted or not. */
export function findProperty(
  object: ObjectLiteralExpression,
  name: string,
): PropertyAssignment | undefined {
  return object.properties.find(
    (member): member is PropertyAssignment =>
      isPropertyAssignment(member) && readMemberName(member) === name,
  );
}

/** The first member of any form that has the name. */
export function findMember(
  object: ObjectLiteralExpression,
  name: string,
): ObjectLiteralElementLike | undefined {
  return object.properties.find((member) => readMemberName(member) === name);
}

/**
 * The value of the first member `name: value` whose name is not quoted. The settings that an author
 * writes word by word are read this way; what holds them is found with `findProperty`.
 */
export function readPlainProperty(
  object: ObjectLiteralExpression,
  name: string,
): Expression | undefined {
  return object.properties.find(
    (member): member is PropertyAssignment =>
      isPropertyAssignment(member) && isIdentifier(member.name) && member.name.text === name,
  )?.initializer;
}

export function readText(object: ObjectLiteralExpression, name: string): string | undefined {
  const value = readPlainProperty(object, name);
  return value && readLiteralText(unwrapExpression(value));
}

export function readBoolean(object: ObjectLiteralExpression, name: string): boolean | undefined {
  switch (readPlainProperty(object, name)?.kind) {
    case SyntaxKind.TrueKeyword:
      return true;
    case SyntaxKind.FalseKeyword:
      return false;
    default:
      return undefined;
  }
}

export function readIdentifier(object: ObjectLiteralExpression, name: string): string | undefined {
  const value = readPlainProperty(object, name);
  return value && isIdentifier(value) ? value.text : undefined;
}

/** An argument counts as an object only where it is written as one. */
export function readObjectArgument(call: CallExpression): ObjectLiteralExpression | undefined {
  const [argument] = call.arguments;
  return argument && isObjectLiteralExpression(argument) ? argument : undefined;
}
