/*
 * Turns a project folder into indented JSON on standard output plus an exit code: 0 after an
 * inspection, 1 when it failed and the reason stands in `diagnostics.error`.
 */
import { createWorkflowFailure } from "orvanta/runner";
import { inspectLocalWorkflowStructure } from "orvanta/structure";
import { parseWorkflowArgs } from "./arguments.ts";

/** Prints what a project consists of; a failed inspection is an answer too, an empty structure. */
export function printStructure(args: string[]): number {
  // Stands before the `try`, so wrong arguments are thrown to the caller instead of being printed
  // as an empty structure.
  const { workflowDir } = parseWorkflowArgs(args, { json: true });
  try {
    printJson(inspectLocalWorkflowStructure({ workflowDir }));
    return 0;
  } catch (error) {
    printJson({
      workflow: { name: "" },
      definitions: { nodes: {}, apiCalls: [], variables: {} },
      execution: { kind: "sequence", children: [] },
      diagnostics: { warnings: [], violations: [], error: createWorkflowFailure(error).error },
    });
    return 1;
  }
}

function printJson(value: unknown): void {
  process.stdout.write(`${JSON.stringify(value, null, 2)}\n`);
}
