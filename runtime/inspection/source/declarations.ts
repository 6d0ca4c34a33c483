/** The names that a source declares. */
import {
  isBindingElement,
  isIdentifier,
  SyntaxKind,
  type BindingName,
  type Node,
  type VariableDeclaration,
} from "typescript/ast";
import { createLocation, type SourceContext } from "./context.ts";
import { findScope, isAtTopLevel } from "./scopes.ts";
import { readMemberName } from "./syntax.ts";
import { evaluateExpression } from "./values.ts";

/** Names that differ only in case, blanks and punctuation compare equal. */
export function normalizeComparableName(name: string): string {
  const lower = name.trim().toLowerCase();
  return lower.replace(/[^a-z0-9]/g, "") || lower;
}

export function collectVariable(context: SourceContext, declaration: VariableDeclaration): void {
  collectDeclarations(context, declaration, readBoundNames(declaration.name));
  const { name, initializer } = declaration;
  if (!isAtTopLevel(declaration) || !isIdentifier(name) || !initializer) return;
  const value = evaluateExpression(context, initializer);
  context.constants.set(name.text, value);
  context.analysis.structureVariables.push({
    name: name.text,
    location: createLocation(context, declaration),
    value,
  });
}

/** Every name that a declaration introduces, through nested patterns. */
function readBoundNames(name: BindingName): string[] {
  if (isIdentifier(name)) return [name.text];
  return name.elements.flatMap((element) =>
    isBindingElement(element) && element.name ? readBoundNames(element.name) : [],
  );
}

export function collectNamedDeclaration(context: SourceContext, declaration: Node): void {
  const name = readMemberName(declaration);
  if (name !== undefined) collectDeclarations(context, declaration, [name]);
}

function collectDeclarations(context: SourceContext, declaration: Node, names: string[]): void {
  const { kind } = declaration;
  const isType =
    kind === SyntaxKind.InterfaceDeclaration || kind === SyntaxKind.TypeAliasDeclaration;
  const scope = findScope(declaration);
  for (const name of names) {
    // The parser puts an empty name where a broken source lacks one.
    if (name === "") continue;
    context.analysis.declarations.push({
      name,
      normalizedName: normalizeComparableName(name),
      scopeKey: `${context.filePath}:${scope.kind}:${scope.pos}`,
      canConflictWithNode: !isType,
      location: createLocation(context, declaration),
    });
  }
}
