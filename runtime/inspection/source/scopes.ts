import { SyntaxKind, type Node } from "typescript/ast";

const SCOPES = new Set([
  SyntaxKind.FunctionDeclaration,
  SyntaxKind.FunctionExpression,
  SyntaxKind.ArrowFunction,
  SyntaxKind.MethodDeclaration,
  SyntaxKind.Constructor,
  SyntaxKind.ClassDeclaration,
  SyntaxKind.Block,
  SyntaxKind.ObjectLiteralExpression,
  SyntaxKind.SourceFile,
]);

/** The scope that a node stands in; a function's name belongs to the scope around the function. */
export function findScope(node: Node): Node {
  let scope = node.parent;
  while (!SCOPES.has(scope.kind)) scope = scope.parent;
  return scope;
}

export function isAtTopLevel(node: Node): boolean {
  return findScope(node).kind === SyntaxKind.SourceFile;
}
