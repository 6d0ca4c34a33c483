/** What a module imports and exports; only its top-level statements give names to that. */
import {
  isCallExpression,
  isExportAssignment,
  isExportDeclaration,
  isIdentifier,
  isImportDeclaration,
  isNamedExports,
  isNamedImports,
  isStringLiteral,
  isVariableStatement,
  SyntaxKind,
  type ExportAssignment,
  type ExportDeclaration,
  type ImportDeclaration,
  type SourceFile,
  type VariableStatement,
} from "typescript/ast";
import type { WorkflowModuleBindings } from "../analysis.ts";
import { readLiteralText, readWorkflowApiName, unwrapExpression } from "./syntax.ts";

/** The parser lists no calls of `require` in TypeScript. */
const REQUIRED = /\brequire\(\s*["'`]([^"'`]+)/g;

/**
 * Fills one bindings object by walking the top-level statements once. Later entries replace
 * earlier ones of the same name in the maps, while moduleSpecifiers may list a module twice.
 * Statements of other kinds, such as an exported function, add no name.
 */
export function collectWorkflowModuleBindings(sourceFile: SourceFile): WorkflowModuleBindings {
  // Calls of require are searched in the plain text, so one inside a comment is found as well.
  // From require("./a.ts") the captured group gives "./a.ts".
  const bindings: WorkflowModuleBindings = {
    moduleSpecifiers: [
      ...sourceFile.imports.flatMap((specifier) => readLiteralText(specifier) ?? []),
      ...Array.from(sourceFile.text.matchAll(REQUIRED), ([, specifier]) => specifier!),
    ],
    imports: new Map(),
    exports: new Map(),
    exportAllModuleSpecifiers: [],
  };
  for (const statement of sourceFile.statements) {
    if (isImportDeclaration(statement)) collectImports(bindings, statement);
    else if (isVariableStatement(statement)) collectExportedVariables(bindings, statement);
    else if (isExportAssignment(statement)) collectDefaultExport(bindings, statement);
    else if (isExportDeclaration(statement)) collectExports(bindings, statement);
  }
  return bindings;
}

function collectImports(
  { imports }: WorkflowModuleBindings,
  { importClause, moduleSpecifier }: ImportDeclaration,
): void {
  // An import without a clause only runs the module, and import type gives no value, so neither
  // names anything.
  if (!importClause || importClause.phaseModifier === SyntaxKind.TypeKeyword) return;
  if (!isStringLiteral(moduleSpecifier)) return;
  const specifier = moduleSpecifier.text;
  const { name, namedBindings } = importClause;
  if (name) imports.set(name.text, { importedName: "default", moduleSpecifier: specifier });
  // A namespace import gets no entry, but a default name beside it has been stored by now.
  if (!namedBindings || !isNamedImports(namedBindings)) return;
  for (const element of namedBindings.elements) {
    if (element.isTypeOnly) continue;
    // The key is the local name, the value the name in the other module: { a as b } stores "b"
    // with importedName "a".
    const importedName = (element.propertyName ?? element.name).text;
    imports.set(element.name.text, { importedName, moduleSpecifier: specifier });
  }
}

function collectExportedVariables(
  { exports }: WorkflowModuleBindings,
  statement: VariableStatement,
): void {
  if (!hasExportModifier(statement)) return;
  for (const { name } of statement.declarationList.declarations) {
    // Destructured exports are left out, as their name is a pattern and not an identifier.
    if (isIdentifier(name)) exports.set(name.text, { localName: name.text });
  }
}

function hasExportModifier({ modifiers }: VariableStatement): boolean {
  return modifiers?.some(({ kind }) => kind === SyntaxKind.ExportKeyword) ?? false;
}

function collectDefaultExport(
  { exports }: WorkflowModuleBindings,
  { expression, isExportEquals }: ExportAssignment,
): void {
  if (isExportEquals) return;
  // Wrappers come off first, so that the tests below see the identifier or call itself.
  const value = unwrapExpression(expression);
  if (isIdentifier(value)) {
    exports.set("default", { localName: value.text });
  } else if (isCallExpression(value) && readWorkflowApiName(value) === "defineWorkflow") {
    // A workflow defined right in the export has no variable, so "default" serves as its local
    // name. Any other expression that is no identifier adds nothing.
    exports.set("default", { localName: "default" });
  }
}

function collectExports(
  { exports, exportAllModuleSpecifiers }: WorkflowModuleBindings,
  { exportClause, moduleSpecifier }: ExportDeclaration,
): void {
  // Undefined means that the names come from this module itself, which decides the form of the
  // entries below.
  const specifier =
    moduleSpecifier && isStringLiteral(moduleSpecifier) ? moduleSpecifier.text : undefined;
  if (!exportClause && specifier !== undefined) exportAllModuleSpecifiers.push(specifier);
  // Leaves out export * as a name, which has a clause but no list of elements.
  if (!exportClause || !isNamedExports(exportClause)) return;
  for (const element of exportClause.elements) {
    if (element.isTypeOnly) continue;
    const name = (element.propertyName ?? element.name).text;
    // { a as b } stores "b" with localName "a"; with a from clause, it stores importedName "a" and
    // the module instead.
    exports.set(
      element.name.text,
      specifier === undefined
        ? { localName: name }
        : { importedName: name, moduleSpecifier: specifier },
    );
  }
}
