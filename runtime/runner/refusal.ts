/** Why a project may not run, once the inspection has found a broken rule. */
import path from "node:path";
import { WorkflowError } from "../base/errors/index.ts";
import { readWorkflowScripts, type WorkflowStructureViolation } from "../inspection/index.ts";
import { transformSource } from "./typescript-modules.ts";

export function createRefusal(
  workflowName: string,
  violations: WorkflowStructureViolation[],
): WorkflowError {
  return new WorkflowError({
    type: "input_validation",
    message: `Workflow "${workflowName}" script validation failed.`,
    metadata: { workflow: workflowName, violations },
  });
}

export function describeViolation({ message, locations }: WorkflowStructureViolation): string {
  const places = locations.map(({ file, line, column }) => `${file}:${line}:${column}`);
  return places.length > 0 ? `${message} (${places.join(", ")})` : message;
}

/**
 * Fails with the first place where a source is no TypeScript. An unclosed quote hides what follows it
 * from the inspection, whose objections are then of no use.
 */
export function assertSyntax(workflowName: string, workflowDir: string): void {
  for (const script of readWorkflowScripts(workflowDir)) {
    try {
      transformSource(path.relative(workflowDir, script.path), script.text);
    } catch (error) {
      throw new WorkflowError({
        type: "input_validation",
        message: (error as SyntaxError).message,
        metadata: { workflow: workflowName },
      });
    }
  }
}
