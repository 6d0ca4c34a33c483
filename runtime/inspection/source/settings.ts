/** What an execution declares besides its workflow, as far as it is written out. */
import {
  isObjectLiteralExpression,
  isPrefixUnaryExpression,
  isStringLiteral,
  SyntaxKind,
  type Expression,
  type ObjectLiteralExpression,
} from "typescript/ast";
import { definedFields } from "@orvanta/shared/json";
import {
  formatParamDefault,
  PARAM_CONTROLS,
  type WorkflowParamDefinition,
  type WorkflowParamOption,
} from "@orvanta/shared/workflow-params";
import {
  readWorkflowParamDefinitionError,
  type WorkflowConversationDefinition,
  type WorkflowTokenUsageSetting,
} from "../../core/executor/index.ts";
import type { WorkflowToolPermissionDefinition } from "../../core/tool-permissions/types.ts";
import { resolveNodeOption, resolveTextMember } from "../structure-values.ts";
import type { WorkflowStructureRegistryItem } from "../types.ts";
import { addViolation, type SourceContext } from "./context.ts";
import {
  readBoolean,
  readElements,
  readIdentifier,
  readSetting,
  readText,
  readValue,
} from "./syntax.ts";
import { evaluateExpression } from "./values.ts";

const PARAM_PANELS = ["main", "auxiliary", "quick"] as const;

/** What is read from each element that is an object; nothing when there is no list at all. */
export function readListOf<Setting>(
  list: Expression | undefined,
  read: (element: ObjectLiteralExpression) => Setting | undefined,
): Setting[] | undefined {
  // Elements are resolved before the filter, so constants that hold objects count too. Whatever is
  // no object or can't be read drops out, so positions may differ from the written list. An empty
  // list gives an empty result, not undefined.
  return readElements(list)
    ?.filter(isObjectLiteralExpression)
    .map(read)
    .filter((setting) => setting !== undefined);
}

export function readObjectAs<Setting>(
  expression: Expression | undefined,
  read: (object: ObjectLiteralExpression) => Setting | undefined,
): Setting | undefined {
  // A constant declared above in the same file is followed, so a setting may be moved into one
  // without being lost.
  const value = expression && readValue(expression);
  return value && isObjectLiteralExpression(value) ? read(value) : undefined;
}

/** Nothing when the name or flag is not written out: such a parameter can't be offered. */
export function readParamObject(
  context: SourceContext,
  param: ObjectLiteralExpression,
): WorkflowParamDefinition | undefined {
  const name = readText(param, "name");
  const flag = readText(param, "flag");
  // This returns before the check below, so a parameter without a readable name or flag adds no
  // violation here.
  if (name === undefined || flag === undefined) return undefined;
  // Three results matter further down: a filled list, an empty one when no options are set, and
  // undefined when they are set but can't be read.
  const options = readParamOptions(context, param);
  const definition: WorkflowParamDefinition = {
    name,
    flag,
    shortFlag: readText(param, "shortFlag"),
    // An unknown type is passed on as it is written.
    type: (readText(param, "type") ?? "string") as WorkflowParamDefinition["type"],
    required: readBoolean(param, "required"),
    label: readText(param, "label"),
    description: readText(param, "description"),
    defaultValue: readDefaultValue(context, param),
    multiple: readBoolean(param, "multiple"),
    control: readChoice(param, "control", PARAM_CONTROLS),
    panel: readChoice(param, "panel", PARAM_PANELS),
    resolveOnInput: readBoolean(param, "resolveOnInput"),
    options: options?.length ? options : undefined,
    accept: readTextList(param, "accept"),
    format: readChoice(param, "format", ["json"]),
  };
  // The definition has no options both when none are set and when they can't be read, so the check
  // is told separately whether the setting is there.
  const error = readWorkflowParamDefinitionError(definition, {
    options: readSetting(param, "options") !== undefined,
  });
  if (error) addViolation(context, "invalid_executor_param_configuration", name, error, param);
  // An empty list is truthy, so a parameter without options keeps its control and panel. Only
  // options that are set but unreadable turn it into a text input.
  return options ? definition : askForText(definition);
}

/** So that a value can be given where only the run knows the choices. The quick panel has no room for a text. */
function askForText(param: WorkflowParamDefinition): WorkflowParamDefinition {
  const { control, panel } = param;
  // Of the controls only `textarea` survives. The panel changes only from `quick` to `auxiliary`;
  // `main` or an unset panel stays.
  return {
    ...param,
    control: control === "textarea" ? control : undefined,
    panel: panel === "quick" ? "auxiliary" : panel,
  };
}

/** A text, a number or a list, as long as it is written out. */
function readDefaultValue(
  context: SourceContext,
  param: ObjectLiteralExpression,
): string | undefined {
  const expression = readSetting(param, "defaultValue");
  const list = readElements(expression);
  // A single value is treated as a list of one, so both forms are read the same way. A missing
  // setting becomes a list holding undefined.
  const values = (list ?? [expression]).map((element) => readLiteral(context, element));
  // One unreadable element discards the whole default, since a shortened list would pass for the
  // full one.
  return values.includes(undefined) ? undefined : formatParamDefault(list ? values : values[0]);
}

function readLiteral(context: SourceContext, expression: Expression | undefined) {
  const written = expression && readValue(expression);
  // The syntax tree has no negative literals: `-5` is a minus sign applied to the literal 5. The
  // operand is evaluated alone and the sign is put back at the end.
  const isNegative =
    written && isPrefixUnaryExpression(written) && written.operator === SyntaxKind.MinusToken;
  const value = written && evaluateExpression(context, isNegative ? written.operand : written);
  if (value?.kind !== "literal") return undefined;
  return isNegative ? -Number(value.value) : value.value;
}

function readChoice<Choice extends string>(
  object: ObjectLiteralExpression,
  name: string,
  choices: readonly Choice[],
): Choice | undefined {
  const text = readText(object, name);
  // Returning the member found in `choices` gives the narrow type without a cast. A missing or
  // unlisted text gives undefined, and no violation is added here.
  return choices.find((choice) => choice === text);
}

/** An empty list counts as none. */
function readTextList(object: ObjectLiteralExpression, name: string): string[] | undefined {
  // An element that is no string literal is left out while the others still count, unlike the
  // options of a parameter, where one unreadable element voids them all.
  const texts = readElements(readSetting(object, name))?.filter(isStringLiteral);
  return texts?.length ? texts.map(({ text }) => text) : undefined;
}

/** Nothing where one of them can't be read: the form would offer the others as if they were all. */
function readParamOptions(
  context: SourceContext,
  param: ObjectLiteralExpression,
): WorkflowParamOption[] | undefined {
  const list = readSetting(param, "options");
  // No setting gives an empty list, but a setting that doesn't resolve to a list gives undefined.
  // `readParamObject` relies on this difference.
  const elements = list ? readElements(list) : [];
  const options = elements?.map((element) => readParamOption(context, element));
  // In `["a", x]` with an unreadable `x` the result is undefined, not just `a`. An empty list
  // passes, because `every` holds for no elements.
  return options?.every((option) => option !== undefined) ? options : undefined;
}

function readParamOption(
  context: SourceContext,
  option: Expression,
): WorkflowParamOption | undefined {
  // An option is either a record with a `value` or the bare value itself: `3` becomes the value
  // "3" with neither label nor description.
  const record = isObjectLiteralExpression(option) ? option : undefined;
  const value = readLiteral(context, record ? readSetting(record, "value") : option);
  if (value === undefined) return undefined;
  return {
    value: String(value),
    label: record && readText(record, "label"),
    description: record && readText(record, "description"),
  };
}

export function readToolPermissionObject(
  tool: ObjectLiteralExpression,
): WorkflowToolPermissionDefinition | undefined {
  const name = readText(tool, "name");
  // Only the name is required; the other fields stay undefined where they can't be read.
  if (name === undefined) return undefined;
  return {
    name,
    label: readText(tool, "label"),
    description: readText(tool, "description"),
    enabled: readBoolean(tool, "enabled"),
    autoApprove: readBoolean(tool, "autoApprove"),
  };
}

export function readTokenUsageObject(
  tokenUsage: ObjectLiteralExpression,
): WorkflowTokenUsageSetting | undefined {
  const enabled = readBoolean(tokenUsage, "enabled");
  // Without a readable `enabled` the whole setting counts as absent, even if `display` is written
  // out.
  return enabled === undefined
    ? undefined
    : { enabled, display: readBoolean(tokenUsage, "display") };
}

export function readRegistryObject(
  context: SourceContext,
  item: ObjectLiteralExpression,
): WorkflowStructureRegistryItem | undefined {
  const name = readText(item, "name");
  // The name of the variable itself is needed, not what it stands for, because it is the key for
  // both lookups below. An inline expression therefore gives no item.
  const nodeId = readIdentifier(item, "node");
  if (name === undefined || nodeId === undefined) return undefined;
  const standardName = context.standardNames.get(nodeId);
  // Where several nodes share an id, the last one registered counts.
  const node = context.analysis.structureNodes.findLast(({ id }) => id === nodeId);
  const metadata = readSetting(item, "metadata");
  const ownMetadata = metadata && readValue(metadata);
  const nodeMetadata = node && resolveNodeOption(node, "metadata");
  // Metadata written as an object on the item replaces that of the node as a whole; the two are
  // not merged by field. If the item gives only a `title`, its version becomes "1.0.0" even when
  // the node's metadata names another.
  const read = (field: string) =>
    ownMetadata && isObjectLiteralExpression(ownMetadata)
      ? readText(ownMetadata, field)
      : resolveTextMember(nodeMetadata, field);
  return {
    name,
    standardName,
    metadata: {
      type: read("type") ?? standardName ?? name,
      title: read("title") ?? node?.configuredName ?? name,
      version: read("version") ?? "1.0.0",
    },
  };
}

/** The inner object under a name, when it is written out. */
function readObject(
  object: ObjectLiteralExpression,
  name: string,
): ObjectLiteralExpression | undefined {
  return readObjectAs(readSetting(object, name), (inner) => inner);
}

export function readConversationObject(
  conversation: ObjectLiteralExpression,
): WorkflowConversationDefinition | undefined {
  const defaultInput = readObject(conversation, "defaultInput");
  const attachments = defaultInput && readObject(defaultInput, "attachments");
  const inputQueue = readObject(conversation, "inputQueue");
  // Records are reduced from the inside out, so an empty one vanishes along with parents that hold
  // nothing else: `{ defaultInput: { attachments: {} } }` ends as undefined.
  return keepRead({
    defaultInput:
      defaultInput &&
      keepRead({
        enabled: readBoolean(defaultInput, "enabled"),
        attachments:
          attachments &&
          keepRead({
            images: readBoolean(attachments, "images"),
            files: readBoolean(attachments, "files"),
          }),
      }),
    inputQueue: inputQueue && keepRead({ enabled: readBoolean(inputQueue, "enabled") }),
  });
}

/** The record with only the members that were read; nothing when none was. */
function keepRead<Settings extends object>(settings: Settings): Settings | undefined {
  const read = definedFields(settings);
  return Object.keys(read).length > 0 ? read : undefined;
}
