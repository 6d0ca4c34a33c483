/** Small questions to the syntax tree that every reader of a source asks. */
import {
  isArrayLiteralExpression,
  isAsExpression,
  isAwaitExpression,
  isBindingElement,
  isBlock,
  isElementAccessExpression,
  isIdentifier,
  isNonNullExpression,
  isNoSubstitutionTemplateLiteral,
  isNumericLiteral,
  isObjectLiteralExpression,
  isParenthesizedExpression,
  isPropertyAccessExpression,
  isPropertyAssignment,
  isSatisfiesExpression,
  isShorthandPropertyAssignment,
  isSourceFile,
  isSpreadAssignment,
  isSpreadElement,
  isStringLiteral,
  isTypeAssertion,
  isVariableDeclaration,
  isVariableStatement,
  NodeFlags,
  SyntaxKind,
  type BindingName,
  type CallExpression,
  type Expression,
  type Identifier,
  type Node,
  type ObjectLiteralElementLike,
  type ObjectLiteralExpression,
  type ParameterDeclaration,
  type PropertyAssignment,
  type VariableDeclaration,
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
 * What an expression stands for. Constants above it in the same file are followed, also into records and lists, as in
 * `DEFAULTS.city` and `CITIES[0]`: entrypoints share what they declare.
 */
export function readValue(expression: Expression): Expression {
  const value = unwrapExpression(expression);
  const constant = isIdentifier(value) ? findConstantAbove(value) : readConstantMember(value);
  return constant ? readValue(constant) : value;
}

function readConstantMember(value: Expression): Expression | undefined {
  if (isPropertyAccessExpression(value)) {
    const object = readValue(value.expression);
    return isObjectLiteralExpression(object) ? readSetting(object, value.name.text) : undefined;
  }
  if (!isElementAccessExpression(value) || !isNumericLiteral(value.argumentExpression)) {
    return undefined;
  }
  return readElements(value.expression)?.[Number(value.argumentExpression.text)];
}

/** What the innermost declaration of a name gives it, where that is a constant and stands above. */
function findConstantAbove({ text, pos, parent }: Identifier): Expression | undefined {
  for (let scope: Node | undefined = parent; scope; scope = scope.parent) {
    const declaration = listVariables(scope).find(({ name }) =>
      readBoundNames(name).includes(text),
    );
    if (!declaration) continue;
    const isConstant = isIdentifier(declaration.name) && declaration.parent.flags & NodeFlags.Const;
    return isConstant && declaration.end <= pos ? declaration.initializer : undefined;
  }
  return undefined;
}

/** The variables that stand directly in a block or a file, or the parameters of a function. */
function listVariables(scope: Node): (VariableDeclaration | ParameterDeclaration)[] {
  if (!isBlock(scope) && !isSourceFile(scope)) {
    const { parameters = [] } = scope as { parameters?: Iterable<ParameterDeclaration> };
    return Array.from(parameters);
  }
  return scope.statements
    .filter(isVariableStatement)
    .flatMap(({ declarationList }) => Array.from(declarationList.declarations));
}

/** Every name that a declaration introduces, through nested patterns. */
export function readBoundNames(name: BindingName): string[] {
  if (isIdentifier(name)) return [name.text];
  return name.elements.flatMap((element) =>
    isBindingElement(element) && element.name ? readBoundNames(element.name) : [],
  );
}

/** The elements of a list as what they stand for, and with them those of constants that are spread into it. */
export function readElements(list: Expression | undefined): Expression[] | undefined {
  const value = list && readValue(list);
  if (!value || !isArrayLiteralExpression(value)) return undefined;
  return value.elements.flatMap((element) =>
    isSpreadElement(element) ? (readElements(element.expression) ?? element) : readValue(element),
  );
}

/** The member that has the last word on a setting, also one of a constant that is spread into the object. */
export function findSetting(
  object: ObjectLiteralExpression,
  name: string,
): ObjectLiteralElementLike | undefined {
  return listSettings(object).findLast((member) => readMemberName(member) === name);
}

function listSettings({ properties }: ObjectLiteralExpression): ObjectLiteralElementLike[] {
  return properties.flatMap((member) => {
    if (!isSpreadAssignment(member)) return member;
    const spread = readValue(member.expression);
    return isObjectLiteralExpression(spread) ? listSettings(spread) : [];
  });
}

/** The expression that gives a setting, also in short form. */
export function readSetting(object: ObjectLiteralExpression, name: string): Expression | undefined {
  const member = findSetting(object, name);
  if (!member) return undefined;
  if (isShorthandPropertyAssignment(member)) return member.name as Identifier;
  return isPropertyAssignment(member) ? member.initializer : undefined;
}

export function readText(object: ObjectLiteralExpression, name: string): string | undefined {
  const value = readSetting(object, name);
  return value && readLiteralText(readValue(value));
}

export function readBoolean(object: ObjectLiteralExpression, name: string): boolean | undefined {
  const value = readSetting(object, name);
  switch (value && readValue(value).kind) {
    case SyntaxKind.TrueKeyword:
      return true;
    case SyntaxKind.FalseKeyword:
      return false;
    default:
      return undefined;
  }
}

export function readIdentifier(object: ObjectLiteralExpression, name: string): string | undefined {
  const value = readSetting(object, name);
  return value && isIdentifier(value) ? value.text : undefined;
}

/** An argument counts as an object only where it is written as one. */
export function readObjectArgument(call: CallExpression): ObjectLiteralExpression | undefined {
  const [argument] = call.arguments;
  return argument && isObjectLiteralExpression(argument) ? argument : undefined;
}
