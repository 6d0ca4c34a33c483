/**
 * What executors declare as their project type, word for word. The analysis of a whole project reads
 * the same calls with more patience.
 */
import {
  isCallExpression,
  isIdentifier,
  isObjectLiteralExpression,
  isPropertyAccessExpression,
  type CallExpression,
} from "typescript/ast";
import {
  formatWorkflowProjectTypeMigrationMessage,
  isWorkflowExecutorProjectType,
  type ExecutorProjectType,
} from "@orvanta/shared/project-types";
import type {
  WorkflowProjectTypeSource,
  WorkflowProjectTypeViolation,
  WorkflowStructureViolationType,
} from "../types.ts";
import { readSyntaxTrees, ScriptKind } from "./parser.ts";
import { findProperty, readLiteralText, readObjectArgument, walkTree } from "./syntax.ts";

/** One call that defines an executor. */
interface ExecutorDeclaration {
  /**
   * Set only when the type is a string literal and known. It can stand beside violations, as
   * conflicts in the conversation settings don't take it back.
   */
  projectType?: ExecutorProjectType;
  violations: WorkflowProjectTypeViolation[];
}

/**
 * Gives one entry for each matching call, in the order of the sources and then of the walk through
 * each tree. A source without such a call adds nothing, so entries don't line up with sources by
 * index; the violations carry the file name instead.
 */
export function readExecutorDeclarations(
  sources: WorkflowProjectTypeSource[],
): ExecutorDeclaration[] {
  // The kind has to be worked out here, because readSyntaxTrees gives each text a made-up name
  // ending in .ts and takes TypeScript when no kind is passed.
  const texts = sources.map(({ fileName, sourceText }) => ({
    fileName,
    text: sourceText,
    scriptKind: scriptKindForFileName(fileName),
  }));
  return readSyntaxTrees(texts, (tree, { fileName }) => {
    const declarations: ExecutorDeclaration[] = [];
    walkTree(tree, (node) => {
      if (isCallExpression(node) && isDefineExecutorCall(node)) {
        declarations.push(readExecutorDeclaration(node, fileName));
      }
      return true;
    });
    return declarations;
  }).flat();
}

/**
 * Whatever doesn't end in a JavaScript or JSX extension counts as TypeScript, so "a.mts" and a
 * name without an extension give TS. "a.cjs" and "a.MJS" give JS through the default case.
 */
function scriptKindForFileName(fileName: string): ScriptKind {
  const [, extension] = /\.(tsx|jsx|[cm]?js)$/i.exec(fileName) ?? [];
  switch (extension?.toLowerCase()) {
    case undefined:
      return ScriptKind.TS;
    case "tsx":
      return ScriptKind.TSX;
    case "jsx":
      return ScriptKind.JSX;
    default:
      return ScriptKind.JS;
  }
}

/**
 * Goes by spelling alone: defineWorkflowExecutor on its own, or either name on an identifier
 * called workflow. A bare defineExecutor doesn't count, and aliases are not followed.
 */
function isDefineExecutorCall({ expression: callee }: CallExpression): boolean {
  if (isIdentifier(callee)) return callee.text === "defineWorkflowExecutor";
  return (
    isPropertyAccessExpression(callee) &&
    isIdentifier(callee.expression) &&
    callee.expression.text === "workflow" &&
    ["defineExecutor", "defineWorkflowExecutor"].includes(callee.name.text)
  );
}

/**
 * The first three checks each end the reading, since the later ones need a known type. The
 * conversation checks add up instead: type "workflow" with conversation: { enabled: true } gives
 * two violations and still returns the type.
 */
function readExecutorDeclaration(call: CallExpression, fileName: string): ExecutorDeclaration {
  const violations: WorkflowProjectTypeViolation[] = [];
  const refuse = (type: WorkflowStructureViolationType, message: string) =>
    violations.push({ type, message, fileName });
  const refuseType = (reason: string) =>
    refuse("invalid_executor_project_type", formatWorkflowProjectTypeMigrationMessage(reason));

  const executor = readObjectArgument(call);
  if (!executor) {
    refuseType("workflow.defineExecutor must receive a static object with projectType");
    return { violations };
  }
  const projectType = readLiteralText(findProperty(executor, "projectType")?.initializer);
  if (projectType === undefined) {
    refuseType("Executor projectType is missing or must be a string literal");
    return { violations };
  }
  if (!isWorkflowExecutorProjectType(projectType)) {
    refuseType(`Unknown executor projectType "${projectType}"`);
    return { violations };
  }

  const conversation = findProperty(executor, "conversation")?.initializer;
  // Only settings written out as an object can be searched for members, so anything else is one
  // conflict and the checks below are skipped.
  if (conversation && !isObjectLiteralExpression(conversation)) {
    refuse(
      "project_type_configuration_conflict",
      "Executor conversation settings must be a static object literal.",
    );
  } else if (conversation) {
    if (findProperty(conversation, "enabled")) {
      refuse(
        "legacy_conversation_enabled",
        'conversation.enabled was removed. Declare projectType: "conversation" and remove the outer enabled field.',
      );
    }
    if (projectType === "workflow") {
      refuse(
        "project_type_configuration_conflict",
        'projectType: "workflow" cannot declare conversation settings.',
      );
    }
  }
  return { projectType, violations };
}
