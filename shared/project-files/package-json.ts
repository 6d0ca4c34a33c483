/*
 * Reads a project's `package.json`, lets a caller change it, and writes the result back
 * atomically.
 */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { assertPackageJsonRecord, parsePackageJson } from "@orvanta/shared/project-package";
import { writeFileAtomically } from "./write.ts";

export type PackageJson = Record<string, unknown>;

/** A change that answers what it was given leaves the file alone. */
export async function updatePackageJson(
  folder: string,
  change: (packageJson: PackageJson) => PackageJson,
): Promise<void> {
  const file = path.join(folder, "package.json");
  const packageJson = parsePackageJson(await readFile(file, "utf8"));
  assertPackageJsonRecord(packageJson);
  const changed = change(packageJson);
  // Compares identity, not content: a change made in place that returns the same object is never
  // written, so `change` has to return a new one.
  if (changed !== packageJson) await writeFileAtomically(file, formatPackageJson(changed));
}

export function formatPackageJson(packageJson: PackageJson): string {
  return `${JSON.stringify(packageJson, null, 2)}\n`;
}
