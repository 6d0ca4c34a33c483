/** Where the registry file lies. */
import { constants, copyFileSync, existsSync, readdirSync, statSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import path from "node:path";
import { getUserDataDirectory, state } from "../state.ts";

const DEFAULT_FILE = "local-projects.json";
/** In the name of a broken file that was set aside. */
export const UNREADABLE_MARK = ".unreadable-";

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

/**
 * A registry with a namespace starts as a copy of the one that was changed last: the checkout was moved, or
 * its newest state was unpacked beside the old one.
 */
export async function initializeScopedRegistry(file: string): Promise<void> {
  if (file === defaultRegistryPath() || existsSync(file)) return;
  await mkdir(path.dirname(file), { recursive: true });
  const newest = findNewestRegistry(path.dirname(file));
  if (newest === undefined) return;
  try {
    // All at once, so that no other reader finds half a file.
    copyFileSync(newest, file, constants.COPYFILE_EXCL);
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code !== "EEXIST" && code !== "ENOENT") throw error;
  }
}

function findNewestRegistry(scopedFolder: string): string | undefined {
  const scoped = readdirSync(scopedFolder)
    .filter((name) => name.endsWith(".json") && !name.includes(UNREADABLE_MARK))
    .map((name) => path.join(scopedFolder, name));
  const changedAt = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return [defaultRegistryPath(), ...scoped]
    .filter((file) => changedAt(file) > 0)
    .sort((a, b) => changedAt(b) - changedAt(a))[0];
}

function defaultRegistryPath(): string {
  return path.join(getUserDataDirectory(), DEFAULT_FILE);
}
