/*
 * Collects the workflow calls that a race may start, by following names and not scopes. A first
 * walk through the scripts reads the races and the named declarations into parts. Then the names
 * in the races pull in the declarations, step by step, until no new one is found. Names are
 * matched across all scripts, so declarations that share a name are all taken in.
 */
import {
  isCallExpression,
  isFunctionDeclaration,
  isIdentifier,
  isVariableDeclaration,
  type Node,
} from "typescript/ast";
import type { WorkflowScript } from "../scripts.ts";
import type { WorkflowStructureLocation } from "../types.ts";
import { createLocation, createSourceContext, readSource, type SourceContext } from "./context.ts";
import { readSyntaxTrees } from "./parser.ts";
import { readWorkflowApiName, walkTree } from "./syntax.ts";

/** A race, or a declaration: the names that it uses, and its calls of the global `workflow` object. */
interface Part {
  names: Set<string>;
  calls: WorkflowStructureLocation[];
}

const RACES = ["Promise.race", "Promise.any"];

/** The calls that stand in a `Promise.race` or `Promise.any`, or in what is named there. */
export function findRacedCalls(
  cwd: string,
  scripts: WorkflowScript[],
): WorkflowStructureLocation[] {
  const parts: Part[] = [];
  const declarations = new Map<string, Part[]>();
  readSyntaxTrees(scripts, (tree, { path }) => {
    const context = createSourceContext(cwd, path, tree);
    walkTree(tree, (node) => {
      if (isCallExpression(node) && RACES.includes(readSource(context, node.expression))) {
        parts.push(readPart(context, node));
      }
      const isDeclaration = isVariableDeclaration(node) || isFunctionDeclaration(node);
      if (isDeclaration && node.name && isIdentifier(node.name)) {
        const { text } = node.name;
        declarations.set(text, [...(declarations.get(text) ?? []), readPart(context, node)]);
      }
      return true;
    });
  });
  // The list grows while it is walked, and the loop reaches the added parts too: a race that names
  // first, whose declaration names second, brings in both. Deleting a name once it is used ends
  // the loop even when declarations name each other.
  for (const { names } of parts) {
    for (const name of names) {
      parts.push(...(declarations.get(name) ?? []));
      declarations.delete(name);
    }
  }
  return parts.flatMap(({ calls }) => calls);
}

function readPart(context: SourceContext, root: Node): Part {
  const part: Part = { names: new Set(), calls: [] };
  walkTree(root, (node) => {
    if (isIdentifier(node)) part.names.add(node.text);
    if (isCallExpression(node) && readWorkflowApiName(node)) {
      part.calls.push(createLocation(context, node));
    }
    return true;
  });
  return part;
}
