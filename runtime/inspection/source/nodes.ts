/** The nodes that a source defines by calling the factories of the global `workflow` object. */
import { isPropertyAssignment, isSpreadAssignment, type CallExpression } from "typescript/ast";
import { createLocation, type SourceContext } from "./context.ts";
import { normalizeComparableName } from "./declarations.ts";
import {
  findMember,
  readAssignedVariableName,
  readLiteralText,
  readObjectArgument,
} from "./syntax.ts";
import { evaluateExpression } from "./values.ts";

/** Factories with the name that their nodes have as long as nobody gives them another. */
const NODE_FACTORY_DEFAULT_NAMES: ReadonlyMap<string, string> = new Map([
  ["createFileInputNode", "file-input"],
  ["createDetailsOutputNode", "output"],
  ["createInputNode", "input"],
  ["createLLMNode", "llm"],
  ["createLLMStreamNode", "llm-stream"],
  ["createOutputNode", "output"],
  ["createQuestionClassifierNode", "question-classifier"],
  ["createUserInputNode", "user-input"],
  ["createTimerNode", "timer"],
]);

export function collectNode(context: SourceContext, call: CallExpression, factory: string): void {
  const standardName = NODE_FACTORY_DEFAULT_NAMES.get(factory);
  if (standardName === undefined) return;
  const { analysis, standardNames } = context;
  const order = analysis.definedNodes.length + 1;
  const id = readAssignedVariableName(call) ?? `${standardName}-${order}`;
  const configuredName = readConfiguredName(call, standardName);
  const location = createLocation(context, call);
  const [options] = call.arguments;

  standardNames.set(id, standardName);
  analysis.definedNodes.push({ order, name: standardName, location });
  analysis.structureNodes.push({
    id,
    order,
    standardName,
    configuredName,
    factory,
    location,
    options: options ? evaluateExpression(context, options) : { kind: "object", value: {} },
  });
  if (configuredName !== undefined) {
    analysis.nodeNames.push({
      name: configuredName,
      normalizedName: normalizeComparableName(configuredName),
      location,
    });
  }
}

/** Nothing when the name is only known at run time, as that of a node that a helper makes. */
function readConfiguredName(call: CallExpression, standardName: string): string | undefined {
  const options = readObjectArgument(call);
  const name = options && findMember(options, "name");
  if (name) return isPropertyAssignment(name) ? readLiteralText(name.initializer) : undefined;
  const isNameless = options
    ? !options.properties.some(isSpreadAssignment)
    : call.arguments.length === 0;
  // Answers find their questions by the name, so that two without one must not pass.
  return isNameless || standardName === "user-input" ? standardName : undefined;
}
