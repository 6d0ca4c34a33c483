/*
 * Finds the one configuration that a request means, or throws a validation error that says why
 * there is none. An id and a name exclude each other; a name goes to its own lookup, while an id,
 * or the active id as a fallback, is compared exactly.
 */
import type { KanbanConfiguration, KanbanConfigurationState } from "../../store/types.ts";
import { validationError } from "./errors.ts";
import { readOptionalString } from "./input.ts";

/** The configuration that a request names by id or by name; with `orActive`, it need not name any. */
export function findConfiguration(
  { configurations, activeConfigurationId }: KanbanConfigurationState,
  input: Record<string, unknown>,
  { orActive = false } = {},
): KanbanConfiguration {
  const id = readOptionalString(input.configurationId, "configurationId");
  const name = readOptionalString(input.configurationName, "configurationName");
  if (id !== undefined && name !== undefined) {
    throw validationError("Use either configurationId or configurationName, not both.");
  }
  if (name !== undefined) return findByName(configurations, name);

  // With neither an id nor a fallback this stays undefined and matches nothing, which leads to the
  // "Select" message below.
  const wanted = id ?? (orActive ? activeConfigurationId : undefined);
  const found = configurations.find((configuration) => configuration.id === wanted);
  if (found) return found;
  throw validationError(
    id === undefined
      ? "Select a Kanban configuration by id or name."
      : `Kanban configuration id "${id}" does not exist.`,
  );
}

/** The exact name wins over one in other letters. */
function findByName(
  configurations: readonly KanbanConfiguration[],
  name: string,
): KanbanConfiguration {
  const exact = configurations.filter((configuration) => configuration.name === name);
  // With "Day" and "day" stored, "Day" finds its exact match, but "DAY" matches both and is
  // refused as ambiguous.
  const found = exact.length > 0 ? exact : configurations.filter(isSameIgnoringCase(name));
  if (found.length > 1) {
    throw validationError(`Kanban configuration name "${name}" is ambiguous; use configurationId.`);
  }
  if (!found[0]) throw validationError(`Kanban configuration name "${name}" does not exist.`);
  return found[0];
}

function isSameIgnoringCase(name: string) {
  const lowerCased = name.toLowerCase();
  return (configuration: KanbanConfiguration) => configuration.name.toLowerCase() === lowerCased;
}
