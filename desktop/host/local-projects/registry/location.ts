/** Where the registry file lies. */
import { constants, copyFileSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import path from "node:path";
import { getUserDataDirectory, state } from "../state.ts";

const DEFAULT_FILE = "local-projects.json";
const NAMESPACE_PATTERN = /^[A-Za-z0-9._-]+$/;

/** Gives a development checkout a registry of its own. Called at most once, before the registry is read. */
export function configureLocalProjectRegistryNamespace(value = ""): void {
  const trimmed = value.trim();
  if (trimmed !== "" && !NAMESPACE_PATTERN.test(trimmed)) {
    throw new Error(`Invalid local project registry namespace "${trimmed}".`);
  }
  state.registryNamespace = trimmed;
}

export function registryPath(): string {
  const { registryNamespace: namespace } = state;
  return namespace === ""
    ? defaultRegistryPath()
    : path.join(getUserDataDirectory(), "local-project-registries", `${namespace}.json`);
}

/** A registry with a namespace starts as a copy of the default one. */
export async function initializeScopedRegistry(file: string): Promise<void> {
  if (file === defaultRegistryPath()) return;
  await mkdir(path.dirname(file), { recursive: true });
  try {
    // All at once, so that no other reader finds half a file.
    copyFileSync(defaultRegistryPath(), file, constants.COPYFILE_EXCL);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code !== "EEXIST" && code !== "ENOENT") throw error;
  }
}

function defaultRegistryPath(): string {
  return path.join(getUserDataDirectory(), DEFAULT_FILE);
}
