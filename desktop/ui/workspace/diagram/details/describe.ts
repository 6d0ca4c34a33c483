/** What an expression in a workflow's source says, as JSON that a reader understands, without its secrets. */
import type { WorkflowStructureValue, WorkflowStructureVariable } from "orvanta";
import {
  formatStructureLocation,
  isProviderSecretField,
  maskSecretValue,
  redactSecretExpression,
  redactSecretSource,
  resolveStructureValue,
  type StructureValue,
} from "../texts/index.ts";

/** The top-level constants of a project, by name. */
export type StructureVariables = Record<string, WorkflowStructureVariable>;

/** With `variables`, a variable also tells where it is defined. */
export function describeStructureValue(
  value: StructureValue,
  variables?: StructureVariables,
): unknown {
  // A variable resolves to the value behind it, or to a variable again where that value is
  // unknown. The switch below works on the result, while `value` keeps the name.
  const resolved = resolveStructureValue(value);
  // What was handed in counts, not what it stands for: only there the name is known.
  const isVariable = value?.kind === "variable";
  // This has to come before the switch: there, a constant that holds a plain text would only be
  // redacted as source, and its telling name would be lost. The masked form carries no definition.
  if (isVariable && isProviderSecretField(value.name)) return describeSecretStructureValue(value);
  switch (resolved?.kind) {
    case undefined:
      return undefined;
    case "literal":
      return typeof resolved.value === "string"
        ? redactSecretSource(resolved.value)
        : resolved.value;
    case "function":
      return redactSecretSource(resolved.source);
    case "expression":
      return { type: "expression", source: redactSecretSource(resolved.source) };
    case "variable":
      // Only a variable whose value is unknown gets here. `resolved` stays undefined, but
      // `variables` may still know its definition.
      return describeVariable(resolved.name, undefined, variables);
    case "array": {
      const list = resolved.value.map((entry) => describeStructureValue(entry, variables));
      // Lists and objects behind a constant are wrapped in a record with its name. A literal
      // behind one is shown bare, without the name.
      return isVariable ? describeVariable(value.name, list, variables) : list;
    }
    case "object": {
      const fields = describeFields(resolved.value, (field) =>
        describeStructureValue(field, variables),
      );
      return isVariable ? describeVariable(value.name, fields, variables) : fields;
    }
  }
}

/** The source of a function or an expression as a text, anything else described. */
export function describeStructureSourceOrValue(value: StructureValue): unknown {
  // Looks behind a constant too, so one that holds an expression is shown as that bare text
  // instead of `{ type: "expression", source }`. No `variables` are passed on, so nothing
  // described here tells its definition.
  const resolved = resolveStructureValue(value);
  return resolved?.kind === "expression"
    ? redactSecretSource(resolved.source)
    : describeStructureValue(value);
}

export function describeFields(
  fields: Record<string, WorkflowStructureValue>,
  describe: (value: WorkflowStructureValue) => unknown,
): Record<string, unknown> {
  // The name decides first, since `describe` gets nothing but the value and could not tell a
  // password from an id.
  return mapFields(fields, (value, name) =>
    isProviderSecretField(name) ? describeSecretStructureValue(value) : describe(value),
  );
}

/**
 * For a value whose name has already marked it as secret. The mark holds for all that is inside,
 * whatever the inner fields are called: `password: ["SECRET-in-list"]` becomes `["SEC...st"]`.
 */
function describeSecretStructureValue(value: StructureValue): unknown {
  const resolved = resolveStructureValue(value);
  // Stands before the check for variables, so a constant with a literal behind it yields the
  // masked text alone, not a record with its name.
  if (resolved?.kind === "literal") return maskSecretValue(resolved.value);
  if (value?.kind === "variable") {
    // A variable that resolves to a variable again has no known value. Calling this function with
    // it once more could go on without end.
    const isKnown = resolved?.kind !== "variable";
    const known = isKnown ? describeSecretStructureValue(resolved) : undefined;
    return { type: "variable", name: value.name, resolved: known };
  }
  switch (resolved?.kind) {
    case "function":
      return redactSecretExpression(resolved.source);
    case "expression":
      return { type: "expression", source: redactSecretExpression(resolved.source) };
    case "array":
      return resolved.value.map(describeSecretStructureValue);
    case "object":
      return mapFields(resolved.value, describeSecretStructureValue);
    default:
      return undefined;
  }
}

export function describeVariable(
  name: string,
  resolved: unknown,
  variables?: StructureVariables,
  describe = describeStructureValue,
): unknown {
  const record = { type: "variable", name, resolved };
  if (!variables) return record;
  // `hasOwn` keeps a constant called `constructor`, for example, from finding what every object
  // inherits.
  const definition = Object.hasOwn(variables, name) ? variables[name] : undefined;
  if (!definition) return { ...record, definition: undefined };
  // Constants may name each other in a circle.
  const others = { ...variables };
  // Each level takes its own name out of a copy, so the descent ends. If `a` is `b` and `b` is
  // `a`, describing `a` passes on only `b`, describing `b` passes on nothing, and the inner `a`
  // gets an undefined definition. The caller's record stays as it was.
  delete others[name];
  const isSecret = isProviderSecretField(name);
  return {
    ...record,
    definition: {
      location: formatStructureLocation(definition.location),
      value: isSecret
        ? describeSecretStructureValue(definition.value)
        : describe(definition.value, others),
    },
  };
}

/**
 * The value comes first and the name second, so that a function that needs only the value can be
 * passed as it is.
 */
function mapFields(
  fields: Record<string, WorkflowStructureValue>,
  describe: (value: WorkflowStructureValue, name: string) => unknown,
): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, describe(value, name)]),
  );
}
