/** Rewrites the `package.json` of a project, on disk or in a set of files. */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { writeFileAtomically } from "@orvanta/shared/project-files";
import { assertPackageJsonRecord, parsePackageJson } from "@orvanta/shared/project-package";
import { normalizeSlash } from "@orvanta/shared/project-paths";

type PackageJson = Record<string, unknown>;

/** A change that answers what it was given leaves the file alone. */
export async function updatePackageJson(
  folder: string,
  change: (packageJson: PackageJson) => PackageJson,
): Promise<void> {
  const file = path.join(folder, "package.json");
  const packageJson = parse(await readFile(file, "utf8"));
  const changed = change(packageJson);
  if (changed !== packageJson) await writeFileAtomically(file, formatPackageJson(changed));
}

/** The files with another package id, empty where it is null, and another name. */
export function updateFilesPackageMetadata<File extends { path: string; content: string }>(
  files: readonly File[],
  packageId: string | null,
  name: string,
): File[] {
  const packageFile = files.find((file) => normalizeSlash(file.path) === "package.json");
  if (!packageFile) throw new Error("Workflow package must contain package.json.");
  const content = formatPackageJson({ ...parse(packageFile.content), id: packageId ?? "", name });
  return files.map((file) => (file === packageFile ? { ...file, content } : file));
}

/** The name that the user has given a project, as its package will hold it. */
export function readDisplayName(givenName: string): string {
  const name = givenName.trim();
  if (name === "") throw new Error("Workflow display name must not be empty.");
  return name;
}

function parse(text: string): PackageJson {
  const packageJson = parsePackageJson(text);
  assertPackageJsonRecord(packageJson);
  return packageJson;
}

export function formatPackageJson(packageJson: PackageJson): string {
  return `${JSON.stringify(packageJson, null, 2)}\n`;
}
