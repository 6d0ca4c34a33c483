/** The names that a source declares. */
import { isIdentifier, SyntaxKind, type Node, type VariableDeclaration } from "typescript/ast";
import { createLocation, type SourceContext } from "./context.ts";
import { findScope, isAtTopLevel } from "./scopes.ts";
import { readBoundNames, readMemberName } from "./syntax.ts";
import { evaluateExpression } from "./values.ts";

/** Names that differ only in case, blanks and punctuation compare equal; without a to z and digits, only in case. */
export function normalizeComparableName(name: string): string {
  const lower = name.trim().toLowerCase();
  // "Daily Report" and "daily_report" both become "dailyreport". A name without a to z and digits
  // keeps its punctuation; otherwise "---" and "!!!" would both shrink to nothing and count as
  // duplicates.
  return /[a-z0-9]/.test(lower) ? lower.replace(/[^\p{L}\p{M}\p{N}]/gu, "") : lower;
}

export function collectVariable(context: SourceContext, declaration: VariableDeclaration): void {
  const { name, initializer } = declaration;
  // Every bound name is recorded, also from a pattern or within a function. A value is kept only
  // for a plain top-level name with an initializer.
  collectDeclarations(context, declaration, readBoundNames(name));
  if (!isAtTopLevel(declaration) || !isIdentifier(name) || !initializer) return;
  const value = evaluateExpression(context, initializer);
  context.constants.set(name.text, value);
  context.analysis.structureVariables.push({
    name: name.text,
    location: createLocation(context, declaration),
    value,
  });
}

export function collectNamedDeclaration(context: SourceContext, declaration: Node): void {
  const name = readMemberName(declaration);
  if (name !== undefined) collectDeclarations(context, declaration, [name]);
}

function collectDeclarations(context: SourceContext, declaration: Node, names: string[]): void {
  const { kind } = declaration;
  const isType =
    kind === SyntaxKind.InterfaceDeclaration || kind === SyntaxKind.TypeAliasDeclaration;
  // Kind and position together tell scopes of a file apart: a source file and its first statement
  // can both start at 0. Two constants called "total" in different functions get different keys
  // and are no duplicates.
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
