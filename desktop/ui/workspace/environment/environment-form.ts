import type {
  ProjectEnvConfig,
  ProjectEnvPayload,
  ProjectEnvVar,
} from "../../../host/local-projects/types.ts";

/** A variable that the system knows. Only projects on a server have them. */
export interface SystemField {
  key: string;
  value: string;
  required?: boolean;
  description?: string;
  /** With any, the value is one of them. */
  options?: { value: string; label: string }[];
  /** Not to be read over somebody's shoulder. */
  sensitive?: boolean;
  exampleValue?: string;
  placeholder?: string;
}

/** A variable of the user's own, as it is being edited. */
export interface CustomVariable extends Omit<ProjectEnvVar, "source" | "placeholder"> {
  id: string;
}

interface EnvironmentForm {
  /** What it was filled from, as JSON. Only when that changes is it filled anew. */
  source: string;
  systemFields: SystemField[];
  systemValues: Record<string, string>;
  /** Never empty. */
  rows: CustomVariable[];
}

export function seedEnvironment(config: ProjectEnvConfig | null): EnvironmentForm {
  const systemFields: SystemField[] = config?.systemVars ?? [];
  const customVars = config?.customVars ?? [];
  return {
    source: JSON.stringify(config),
    systemFields,
    systemValues: Object.fromEntries(systemFields.map(({ key, value }) => [key, value])),
    rows: keepOneRow(
      customVars.map(({ key, value, exampleValue, isSuggested }) => ({
        id: `env-${key}`,
        key,
        value,
        exampleValue,
        isSuggested,
      })),
    ),
  };
}

export function createCustomVar(): CustomVariable {
  const random = Math.random().toString(36).slice(2, 10).padEnd(8, "0");
  return { id: `env-${random}`, key: "", value: "" };
}

/** Names of those that still stand as the project's example has them, and that no run gets. */
export function listSuggestedNames(rows: CustomVariable[]): string[] {
  return rows
    .filter(({ value, exampleValue, isSuggested }) => isSuggested && value === exampleValue)
    .map(({ key }) => key);
}

/** There is always a row to type into. */
export function keepOneRow(rows: CustomVariable[]): CustomVariable[] {
  return rows.length > 0 ? rows : [createCustomVar()];
}

export function createPayload({
  systemFields,
  systemValues,
  rows,
}: EnvironmentForm): ProjectEnvPayload {
  return {
    systemVars: systemFields.map(({ key }) => ({ key, value: systemValues[key] ?? "" })),
    customVars: rows.map(({ key, value }) => ({ key, value })),
  };
}
