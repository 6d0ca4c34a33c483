/** Turns the typed values of a request into the texts that a configuration stores. */
import { isRecord } from "@orvanta/shared/json";
import type { KanbanManifest, KanbanParam, KanbanValues } from "@orvanta/shared/kanban-project";
import { isMultiParam } from "@orvanta/shared/workflow-params";
import { validationError } from "./errors.ts";

/**
 * Returns just the names that were given: `{ size: " 7 ", colour: "Red" }` becomes `{ size: "7",
 * colour: "r" }` if "Red" labels the option "r". One bad entry refuses them all, and without a
 * manifest no name is known.
 */
export function normalizeConfigurationValues(
  manifest: KanbanManifest | undefined,
  values: unknown,
): KanbanValues {
  if (values === undefined) return {};
  if (!isRecord(values)) {
    throw validationError("Kanban configuration values must be an object.");
  }
  return Object.fromEntries(
    Object.entries(values).map(([name, value]) => {
      const param = manifest?.params.find((param) => param.name === name);
      if (!param) throw validationError(`Kanban parameter "${name}" does not exist.`);
      return [name, normalizeParamValue(param, value)];
    }),
  );
}

function normalizeParamValue(param: KanbanParam, value: unknown): string {
  const { name, type } = param;
  if (type === "file") {
    throw validationError(`Kanban file parameter "${name}" cannot be changed by the assistant.`);
  }
  // Decided before the type is looked at, so a parameter with several values takes an array of
  // strings whatever its type. An empty array passes and is stored as "[]".
  if (isMultiParam(param)) {
    if (!Array.isArray(value) || value.some((item) => typeof item !== "string")) {
      throw validationError(`Kanban parameter "${name}" requires a string array.`);
    }
    return JSON.stringify(value.map((item: string) => normalizeOptionValue(param, item)));
  }
  if (type === "boolean") {
    if (value === true || value === "true") return "true";
    if (value === false || value === "false") return "false";
    throw validationError(`Kanban parameter "${name}" requires a boolean.`);
  }
  if (type === "number") {
    const text = typeof value === "number" || typeof value === "string" ? String(value).trim() : "";
    // Blank text has to be excluded by itself, since `Number("")` is 0. The trimmed text is stored
    // as written, so "1e3" stays "1e3".
    if (text !== "" && Number.isFinite(Number(text))) return text;
    throw validationError(`Kanban parameter "${name}" requires a finite number.`);
  }
  if (typeof value !== "string") {
    throw validationError(`Kanban parameter "${name}" requires a string.`);
  }
  return normalizeOptionValue(param, value);
}

/** An option's value counts before a label, and a label only when no other option has it. */
function normalizeOptionValue({ name, options }: KanbanParam, text: string): string {
  // Without options any text passes, even an empty one.
  if (!options?.length || options.some((option) => option.value === text)) return text;
  const labelled = options.filter((option) => option.label === text);
  // With the options "b" and "navy" both labelled "Blue", the text "Blue" finds two and is refused
  // with the list of values, while a label that occurs once gives its value.
  if (labelled.length === 1) return labelled[0]!.value;
  const values = options.map((option) => option.value).join(", ");
  throw validationError(`Kanban parameter "${name}" must use one of: ${values}.`);
}
