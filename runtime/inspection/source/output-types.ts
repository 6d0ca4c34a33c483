/*
 * Adds an entry to the analysis for a type alias or interface, with a flag for whether it names
 * WorkflowExecutorResult: aliases are tested by their right side, interfaces by their extends
 * clauses.
 */
import {
  isIdentifier,
  isIntersectionTypeNode,
  isInterfaceDeclaration,
  isTypeReferenceNode,
  isUnionTypeNode,
  SyntaxKind,
  type InterfaceDeclaration,
  type Node,
  type TypeAliasDeclaration,
} from "typescript/ast";
import { createLocation, type SourceContext } from "./context.ts";

const RESULT_TYPE = "WorkflowExecutorResult";

export function collectOutputType(
  context: SourceContext,
  declaration: TypeAliasDeclaration | InterfaceDeclaration,
): void {
  context.analysis.workflowOutputTypes.push({
    name: declaration.name.text,
    extendsWorkflowExecutorResult: isInterfaceDeclaration(declaration)
      ? extendsExecutorResult(declaration)
      : includesExecutorResult(declaration.type),
    location: createLocation(context, declaration),
  });
}

function extendsExecutorResult({ heritageClauses }: InterfaceDeclaration): boolean {
  return (heritageClauses ?? []).some(
    ({ token, types }) => token === SyntaxKind.ExtendsKeyword && types.some(namesExecutorResult),
  );
}

/**
 * Goes down through unions and intersections, where one matching member is enough: A | B &
 * WorkflowExecutorResult matches in its second branch. Other types are tested as they stand.
 */
function includesExecutorResult(type: Node): boolean {
  return isUnionTypeNode(type) || isIntersectionTypeNode(type)
    ? type.types.some(includesExecutorResult)
    : namesExecutorResult(type);
}

function namesExecutorResult(type: Node): boolean {
  if (!isTypeReferenceNode(type)) return false;
  const { typeName } = type;
  // For a qualified name only the last part counts, so results.WorkflowExecutorResult matches too.
  // Aliases are not resolved.
  return (isIdentifier(typeName) ? typeName : typeName.right).text === RESULT_TYPE;
}
