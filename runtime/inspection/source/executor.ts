/** What the calls of `workflow.defineExecutor` declare. */
import {
  isObjectLiteralExpression,
  type CallExpression,
  type Node,
  type ObjectLiteralExpression,
} from "typescript/ast";
import {
  isWorkflowExecutorProjectType,
  type ExecutorProjectType,
} from "@orvanta/shared/project-types";
import { addViolation, addWarning, type SourceContext } from "./context.ts";
import { collectWorkflowEntrypoints } from "./entrypoints.ts";
import {
  readConversationObject,
  readListOf,
  readObjectAs,
  readParamObject,
  readRegistryObject,
  readTokenUsageObject,
  readToolPermissionObject,
} from "./settings.ts";
import {
  findProperty,
  findSetting,
  readLiteralText,
  readObjectArgument,
  readSetting,
  readValue,
} from "./syntax.ts";

/** The first executor of a file that declares a setting provides it. */
export function collectExecutor(context: SourceContext, call: CallExpression): void {
  const { analysis } = context;
  // Counted before anything is read, so that a call whose argument is no static object counts as
  // an executor too.
  analysis.executorDefinitionCount += 1;
  const executor = readObjectArgument(call);
  // Only a warning, where readExecutorDeclarations makes a violation of the same case. Nothing of
  // this executor is stored.
  if (!executor) {
    addWarning(
      context,
      "Executor project type could not be read statically and will be resolved at runtime.",
      call,
    );
    return;
  }
  const read = (name: string) => readSetting(executor, name);

  // Once a value is stored, the right side isn't evaluated any more, so the params of later
  // executors are not even read. The same holds for the other settings assigned this way.
  analysis.executorParams ??= filled(
    readListOf(read("params"), (param) => readParamObject(context, param)),
  );
  // Only the presence of a resolver is noted; its value is not looked at.
  if (findSetting(executor, "resolveParams")) analysis.executorParamResolver ??= { enabled: true };
  analysis.executorTools ??= filled(readListOf(read("tools"), readToolPermissionObject));
  // Not guarded by an earlier value: it runs for each executor with a readable object, so later
  // ones can still raise warnings and have their entrypoints checked.
  collectExecutorProjectType(context, call, executor);
  analysis.executorConversation ??= readObjectAs(read("conversation"), readConversationObject);
  analysis.executorTokenUsage ??= readObjectAs(read("tokenUsage"), readTokenUsageObject);
  analysis.executorRegistry ??= filled(
    readListOf(read("registry"), (item) => readRegistryObject(context, item)),
  );
}

/**
 * Turns an empty list into undefined, which the assignments with ??= need. With tools: [] in the
 * first executor and two tools in the second, the two are stored; an empty array would have kept
 * its place and hidden them.
 */
function filled<Item>(list: Item[] | undefined): Item[] | undefined {
  return list?.length ? list : undefined;
}

/**
 * Settles the type first, because the conversation check and the entrypoints depend on it. Without
 * a type, neither is looked at.
 */
function collectExecutorProjectType(
  context: SourceContext,
  call: CallExpression,
  executor: ObjectLiteralExpression,
): void {
  const { analysis } = context;
  const declaration = findProperty(executor, "projectType");
  const place = declaration ?? call;
  const type = readProjectType(context, executor, place);
  if (!type) return;

  // The first type wins, and the comparison below can only differ from the second executor on.
  // After "workflow", a "conversation" leaves "workflow" stored and raises a warning that names
  // both.
  analysis.executorProjectType ??= type;
  if (analysis.executorProjectType !== type) {
    addWarning(
      context,
      `Workflow source declares conflicting executor project types: ${analysis.executorProjectType}, ${type}. The first type will be used for structure preview.`,
      place,
    );
  }
  // Uses the type of this executor, not the stored one, so an executor that conflicts with the
  // first is still checked by its own rules.
  const isConversationReadable = checkConversationSettings(context, executor, type);
  if (type === "workflow" && isConversationReadable) {
    collectWorkflowEntrypoints(context, call, executor);
  }
}

/** The declared type, or the one that the executor's members speak for. */
function readProjectType(
  context: SourceContext,
  executor: ObjectLiteralExpression,
  place: Node,
): ExecutorProjectType | undefined {
  // A missing type, one that is no literal and an unknown word all fail the test below and lead to
  // the same inference.
  const declared = readLiteralText(findProperty(executor, "projectType")?.initializer);
  if (isWorkflowExecutorProjectType(declared)) return declared;
  const inferred = inferStaticExecutorProjectType(executor);
  // Warns in either case: an inferred type is used, but never silently.
  addWarning(
    context,
    inferred
      ? `Executor project type was inferred as "${inferred}" for compatibility.`
      : "Executor project type could not be inferred statically and will be resolved at runtime.",
    place,
  );
  return inferred;
}

function inferStaticExecutorProjectType(
  executor: ObjectLiteralExpression,
): ExecutorProjectType | undefined {
  const hasAny = (...names: string[]) => names.some((name) => findSetting(executor, name));
  // Entrypoints are asked for first and decide. An executor with both entrypoints and workflow is
  // a "workflow", although workflow alone would make it a "conversation".
  if (hasAny("entrypoints", "defaultEntrypoint")) return "workflow";
  if (hasAny("conversation", "workflow", "createInput")) return "conversation";
  return undefined;
}

/** False when the settings are not written out: then nothing more of the executor is checked. */
function checkConversationSettings(
  context: SourceContext,
  executor: ObjectLiteralExpression,
  type: ExecutorProjectType,
): boolean {
  const property = findProperty(executor, "conversation");
  // No settings are fine, so the entrypoints are still collected.
  if (!property) return true;
  const settings = readValue(property.initializer);
  if (!isObjectLiteralExpression(settings)) {
    addViolation(
      context,
      "project_type_configuration_conflict",
      "conversation",
      "Executor conversation settings must be an object literal.",
      property,
    );
    return false;
  }
  // This and the next check only warn and leave the result true. The strict reading in
  // readExecutorDeclarations reports both cases as violations.
  const enabled = findProperty(settings, "enabled");
  if (enabled) {
    addWarning(
      context,
      "Legacy conversation.enabled is ignored; the inferred executor project type controls conversation behavior.",
      enabled,
    );
  }
  if (type === "workflow") {
    addWarning(
      context,
      'Conversation settings are ignored when the executor project type is "workflow".',
      property,
    );
  }
  return true;
}
