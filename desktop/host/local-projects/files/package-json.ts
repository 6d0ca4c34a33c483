/** Reads the `package.json` of a project, and rewrites it in a set of files. */
import { readFileSync } from "node:fs";
import path from "node:path";
import { isRecord, readTrimmedString, tryParseJson } from "@orvanta/shared/json";
import { formatPackageJson, type PackageJson } from "@orvanta/shared/project-files";
import { assertPackageJsonRecord, parsePackageJson } from "@orvanta/shared/project-package";
import { normalizeSlash } from "@orvanta/shared/project-paths";
import { readFolderKey } from "../canonical-directory.ts";

/** By what a project is known. */
export interface PackageIdentity {
  /** Of the folder, once there is one. */
  folderKey?: string;
  packageId: string | null;
  /** Absent where the file can't be read at the moment: whoever needs it says what is wrong. */
  name?: string;
}

/** Nothing without a package. */
export function readPackageIdentity(folder: string): PackageIdentity | undefined {
  const folderKey = readFolderKey(folder);
  let text: string;
  try {
    text = readFileSync(path.join(folder, "package.json"), "utf8");
  } catch (error) {
    const isMissing = ["ENOENT", "ENOTDIR"].includes((error as NodeJS.ErrnoException).code!);
    return isMissing ? undefined : { folderKey, packageId: null };
  }
  const packageJson = tryParseJson(text);
  const { id, name } = isRecord(packageJson) ? packageJson : {};
  return { folderKey, packageId: readTrimmedString(id) ?? null, name: readTrimmedString(name) };
}

/** Nothing without an id. */
export function readPackageId(folder: string): string | undefined {
  return readPackageIdentity(folder)?.packageId ?? undefined;
}

/** The files with another package id, empty where it is null, and another name. */
export function updateFilesPackageMetadata<File extends { path: string; content: string }>(
  files: readonly File[],
  packageId: string | null,
  name: string,
  { isCopy = false } = {},
): File[] {
  const packageFile = files.find((file) => normalizeSlash(file.path) === "package.json");
  if (!packageFile) throw new Error("Workflow package must contain package.json.");
  const packageJson = parsePackageJson(packageFile.content);
  assertPackageJsonRecord(packageJson);
  const described = isCopy ? forgetOtherNames(packageJson, name) : packageJson;
  const content = formatPackageJson({ ...described, id: packageId ?? "", name });
  return files.map((file) => (file === packageFile ? { ...file, content } : file));
}

/** For a copy: names in other languages, which are shown first, would call it as its original. */
export function forgetOtherNames(packageJson: PackageJson, name: string): PackageJson {
  const { orvanta } = packageJson;
  if (packageJson["name"] === name || !isRecord(orvanta) || !isRecord(orvanta["projectInfo"])) {
    return packageJson;
  }
  const projectInfo = { ...orvanta["projectInfo"], localizedNames: {} };
  return { ...packageJson, orvanta: { ...orvanta, projectInfo } };
}

/** The name that the user has given a project, as its package will hold it. */
export function readDisplayName(givenName: string): string {
  const name = givenName.trim();
  if (name === "") throw new Error("Workflow display name must not be empty.");
  return name;
}
