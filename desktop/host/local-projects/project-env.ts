/** The environment of a project's runs: `.env` is the user's own, `.env.example` comes with the project. */
import path from "node:path";
import {
  normalizeEnvEntries,
  parseEnvContent,
  parseRunEnvContent,
  readEnvFile,
  serializeEnv,
} from "@orvanta/shared/env-file";
import { OWNER_ONLY, writeFileAtomically } from "@orvanta/shared/project-files";
import { assertExistingPathHasNoSymbolicLinks } from "@orvanta/shared/project-package/folder";
import { changeProject } from "./current-project.ts";
import { readRegisteredProjectPackageMetadata } from "./registered-package.ts";
import {
  assertLocalProjectCapability,
  readRegistry,
  resolveLocalProject,
} from "./registry/index.ts";
import type {
  LocalProjectSummary,
  ProjectEnvConfig,
  ProjectEnvPayload,
  ProjectEnvVar,
} from "./types.ts";

/**
 * Reads without waiting for a change in progress. The name comes from the package as it is now,
 * and a project that isn't on record is left to `resolveLocalProject` to refuse.
 */
export async function readLocalProjectEnvConfig(projectId: string): Promise<ProjectEnvConfig> {
  const project = resolveLocalProject(projectId, await readRegistry());
  const { name } = await readRegisteredProjectPackageMetadata(project);
  return createLocalProjectEnvConfig(project, name);
}

export async function saveLocalProjectEnvConfig(
  projectId: string,
  payload: ProjectEnvPayload,
): Promise<ProjectEnvConfig> {
  return changeProject(projectId, async (project) => {
    assertLocalProjectCapability(project, "editSource");
    const { folderPath } = project;
    const { name } = await readRegisteredProjectPackageMetadata(project);
    // The check comes before the first read, so that a linked `.env` is neither read nor replaced.
    await assertExistingPathHasNoSymbolicLinks(folderPath, ".env");
    const file = path.join(folderPath, ".env");
    // Merging and writing both start from this one text. A second read in between could bring in
    // values that the merge has never seen.
    const text = readEnvFile(file);
    const variables = mergeVariables(payload, text);
    await writeFileAtomically(file, serializeEnv(variables, text), { mode: OWNER_ONLY });
    return createLocalProjectEnvConfig(project, name);
  });
}

/** Another program may have changed the file since the dialog was opened. What the user has changed wins. */
function mergeVariables(
  { systemVars, customVars, shownVars }: ProjectEnvPayload,
  text: string,
): Map<string, string> {
  const variables = normalizeEnvEntries([...systemVars, ...customVars]);
  // Without `shownVars` nobody knows what the user saw, so the payload is taken whole, and keys
  // that stand in the file alone are dropped.
  if (!shownVars) return variables;
  const current = parseEnvContent(text);
  const runValues = parseRunEnvContent(text);
  const shownKeys = shownVars.map(({ key }) => key);
  // A key that the dialog neither showed nor sent was added to the file meanwhile, and stays. One
  // that was shown but not sent was removed by the user, and stays away.
  for (const [key, value] of current) {
    if (!variables.has(key) && !shownKeys.includes(key)) variables.set(key, value);
  }
  // Shown as 1, sent as 1 and now 2 in the file, a variable stays 2. Sent as 3, it becomes 3.
  for (const { key, value, exampleValue } of shownVars) {
    if (variables.get(key) !== value) continue;
    const currentValue = current.get(key);
    // An untouched key that is gone from the file stays gone, unless it was an example offered to
    // the user: that one is saved, as long as the runs have no value of their own for it.
    if (currentValue !== undefined) variables.set(key, currentValue);
    else if (value !== exampleValue || runValues.has(key)) variables.delete(key);
  }
  return variables;
}

function createLocalProjectEnvConfig(
  { id, folderPath }: LocalProjectSummary,
  packageName: string,
): ProjectEnvConfig {
  const examples = parseEnvContent(readEnvFile(path.join(folderPath, ".env.example")));
  const text = readEnvFile(path.join(folderPath, ".env"));
  const values = parseEnvContent(text);
  const runValues = parseRunEnvContent(text);
  // Saving an example in place of a value that the dialog doesn't show would take it from the runs.
  const names = [...new Set([...examples.keys(), ...values.keys()])].filter(
    (name) => values.has(name) || !runValues.has(name),
  );
  return {
    workflowId: id,
    workflowName: packageName,
    target: "dev",
    resolvedTarget: "dev",
    systemVars: [],
    customVars: names
      .sort((a, b) => a.localeCompare(b))
      .map((key) => createVariable(key, values.get(key), examples.get(key))),
  };
}

/**
 * A value in `.env` wins even when it is empty, as `??` passes over undefined alone. With the
 * example 5 and no value, the variable shows 5 and is marked as suggested.
 */
function createVariable(key: string, value?: string, exampleValue?: string): ProjectEnvVar {
  return {
    key,
    value: value ?? exampleValue ?? "",
    source: "custom",
    ...(exampleValue !== undefined && { placeholder: `example: ${exampleValue}`, exampleValue }),
    ...(value === undefined && exampleValue && { isSuggested: true }),
  };
}
