/** Readers of what the inspection says of an expression in a workflow's source. */
import type {
  WorkflowStructureCallLocation,
  WorkflowStructureLocation,
  WorkflowStructureReference,
  WorkflowStructureValue,
} from "orvanta";

/** An argument of a run call may be a reference, which has no value of its own. */
export type StructureValue = WorkflowStructureValue | WorkflowStructureReference | undefined;

/** Follows constants to what they stand for. A variable is answered only where nobody knows its value. */
export function resolveStructureValue(value: StructureValue): WorkflowStructureValue | undefined {
  switch (value?.kind) {
    case "variable":
      return "resolved" in value && value.resolved ? resolveStructureValue(value.resolved) : value;
    case "literal":
    case "array":
    case "object":
    case "function":
    case "expression":
      return value;
    default:
      return undefined;
  }
}

export function readStructureObjectProperty(
  value: StructureValue,
  key: string,
): WorkflowStructureValue | undefined {
  const resolved = resolveStructureValue(value);
  return resolved?.kind === "object" && Object.hasOwn(resolved.value, key)
    ? resolved.value[key]
    : undefined;
}

export function readStructureLiteralString(value: StructureValue): string | undefined {
  const resolved = resolveStructureValue(value);
  return resolved?.kind === "literal" && typeof resolved.value === "string"
    ? resolved.value
    : undefined;
}

export function readStructureArrayLength(value: StructureValue): number {
  const resolved = resolveStructureValue(value);
  return resolved?.kind === "array" ? resolved.value.length : 0;
}

export function formatStructureLocation({ file, line, column }: WorkflowStructureLocation): string {
  return `${file}:${line}:${column}`;
}

/** Tells a call also after an edit has moved it. Older runtimes don't know it. */
export function readStructureCallKey({
  file,
  call,
}: WorkflowStructureCallLocation): string | undefined {
  return call && `${file} ${call}`;
}
