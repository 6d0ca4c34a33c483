/** Rewrites the `package.json` of a project, on disk or in a set of files. */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { writeFileAtomically } from "@orvanta/shared/project-files";
import { assertPackageJsonRecord, parsePackageJson } from "@orvanta/shared/project-package";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import { inTurn } from "../turns.ts";

type PackageJson = Record<string, unknown>;

/** Takes its turn with everything else that changes the project's files. */
export function updatePackageJson(
  folder: string,
  change: (packageJson: PackageJson) => PackageJson,
): Promise<void> {
  const file = path.join(folder, "package.json");
  return inTurn(folder, async () => {
    await writeFileAtomically(file, rewrite(await readFile(file, "utf8"), change));
  });
}

/** The files with another package id, empty where it is null, and another name. */
export function updateFilesPackageMetadata<File extends { path: string; content: string }>(
  files: readonly File[],
  packageId: string | null,
  name: string,
): File[] {
  const packageFile = files.find((file) => normalizeSlash(file.path) === "package.json");
  if (!packageFile) throw new Error("Workflow package must contain package.json.");
  const content = rewrite(packageFile.content, (packageJson) => ({
    ...packageJson,
    id: packageId ?? "",
    name,
  }));
  return files.map((file) => (file === packageFile ? { ...file, content } : file));
}

function rewrite(text: string, change: (packageJson: PackageJson) => PackageJson): string {
  const packageJson = parsePackageJson(text);
  assertPackageJsonRecord(packageJson);
  return `${JSON.stringify(change(packageJson), null, 2)}\n`;
}
