/** `kanban.json`: the parameters that a user sets for a board. */
import {
  definedFields,
  isRecord,
  readRawString,
  readTrimmedString,
  tryParseJson,
} from "@orvanta/shared/json";
import type { WorkflowParamDefinition, WorkflowParamOption } from "@orvanta/shared/workflow-params";

export const KANBAN_MANIFEST_FILE = "kanban.json";
/**
 * Compared with strict equality, so the text "1" is refused just like another number.
 */
export const KANBAN_MANIFEST_VERSION = 1;

/**
 * These three lists serve twice: their literal members give the types of a parameter, and the
 * parser checks input against the same arrays at run time. A choice added here is therefore
 * accepted by both at once.
 */
const TYPES = ["string", "number", "boolean", "positional", "file"] as const;
const CONTROLS = ["text", "textarea", "radio", "select", "checkboxes"] as const;
const PANELS = ["main", "auxiliary", "quick"] as const;

export interface KanbanManifest {
  version: typeof KANBAN_MANIFEST_VERSION;
  params: KanbanParam[];
}

/** A run parameter as far as boards know it, so that the same form edits both. */
export interface KanbanParam extends WorkflowParamDefinition {
  type: (typeof TYPES)[number];
  control?: (typeof CONTROLS)[number];
}

export type KanbanParamOption = WorkflowParamOption;

/**
 * No valid JSON text yields undefined, so that result can stand for a syntax error. The text
 * `null` does parse, and is refused one step later because the root is no object.
 */
export function parseKanbanManifestText(content: string): KanbanManifest {
  const value = tryParseJson(content);
  if (value === undefined) throw new Error("kanban.json must contain valid JSON.");
  return parseKanbanManifest(value);
}

/**
 * Stops at the first problem, in the order root, version, list, then the parameters from first to
 * last. The set of names is created per call and shared by its parameters, which is how a repeated
 * name is noticed.
 */
export function parseKanbanManifest(value: unknown): KanbanManifest {
  if (!isRecord(value)) throw new Error("kanban.json root must be an object.");
  if (value.version !== KANBAN_MANIFEST_VERSION) throw new Error("kanban.json version must be 1.");
  if (!Array.isArray(value.params)) throw new Error("kanban.json params must be an array.");
  const names = new Set<string>();
  return {
    version: KANBAN_MANIFEST_VERSION,
    params: value.params.map((param, index) =>
      parseParam(param, `kanban.json params[${index}]`, names),
    ),
  };
}

/** Fields that decide how a value is read are refused when wrong, the others are left out. */
function parseParam(value: unknown, field: string, names: Set<string>): KanbanParam {
  if (!isRecord(value)) throw new Error(`${field} must be an object.`);
  const name = readTrimmedString(value.name);
  if (name === undefined) throw new Error(`${field}.name must be a non-empty string.`);
  // Names become keys of plain objects that hold the values, and reading this key there would give
  // the object's prototype instead of a stored text.
  if (name === "__proto__") throw new Error(`${field}.name must not be "__proto__".`);
  // The comparison uses the trimmed name, so "title" and " title " collide. Case still counts.
  if (names.has(name)) throw new Error(`kanban.json contains duplicate param name "${name}".`);
  names.add(name);

  const type = readChoice(value.type, TYPES, `${field}.type`);
  const control = readOptionalChoice(value.control, CONTROLS, `${field}.control`);
  const panel = readOptionalChoice(value.panel, PANELS, `${field}.panel`);
  const { options } = value;
  if (options !== undefined && !Array.isArray(options)) {
    throw new Error(`${field}.options must be an array.`);
  }

  // Fields that come out undefined must be absent from the result, not present without a value.
  return definedFields<KanbanParam>({
    name,
    type,
    flag: readTrimmedString(value.flag),
    shortFlag: readTrimmedString(value.shortFlag),
    required: readBoolean(value.required),
    label: readTrimmedString(value.label),
    description: readTrimmedString(value.description),
    defaultValue: readRawString(value.defaultValue),
    multiple: readBoolean(value.multiple),
    control,
    panel,
    resolveOnInput: readBoolean(value.resolveOnInput),
    options: options?.map((option, index) => parseOption(option, `${field}.options[${index}]`)),
    accept: isTextList(value.accept) ? value.accept : undefined,
    format: value.format === "json" ? "json" : undefined,
  });
}

function parseOption(value: unknown, field: string): KanbanParamOption {
  if (!isRecord(value)) throw new Error(`${field} must be an object.`);
  const text = readTrimmedString(value.value);
  if (text === undefined) throw new Error(`${field}.value must be a non-empty string.`);
  return definedFields<KanbanParamOption>({
    value: text,
    label: readTrimmedString(value.label),
    description: readTrimmedString(value.description),
  });
}

/**
 * No conversion takes place: "yes" or 1 gives undefined, so the field is dropped and doesn't
 * become true or false.
 */
function readBoolean(value: unknown): boolean | undefined {
  return typeof value === "boolean" ? value : undefined;
}

/**
 * One wrong item disqualifies the whole list: ["a", 1] is dropped and not shortened to ["a"].
 */
function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === "string");
}

function readChoice<const Choice>(
  value: unknown,
  choices: readonly Choice[],
  field: string,
): Choice {
  // The cast merely satisfies the signature of `includes`. Matching is exact, without trimming or
  // change of case, so " string" is refused.
  if (!choices.includes(value as Choice)) throw new Error(`${field} is unsupported.`);
  return value as Choice;
}

function readOptionalChoice<const Choice>(
  value: unknown,
  choices: readonly Choice[],
  field: string,
): Choice | undefined {
  // Undefined alone counts as not given. A null goes on to the check and throws, unlike null in a
  // lenient field such as `label`.
  return value === undefined ? undefined : readChoice(value, choices, field);
}
