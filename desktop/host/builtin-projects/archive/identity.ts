/*
 * Checks that an unpacked folder is the project and release that were asked for. Its package.json
 * has to parse and carry both the catalog's workflow id and the release's version.
 */
import { access, readFile } from "node:fs/promises";
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import type { BuiltinProjectCatalogEntry } from "../catalog.ts";
import { formatError } from "../failures.ts";

/** Fails where a folder holds anything but the expected version of a project. */
export async function validateDownloadedBuiltinProject(
  { name, workflowId }: BuiltinProjectCatalogEntry,
  { version }: { version: string },
  sourceDir: string,
): Promise<void> {
  let packageJson: unknown;
  try {
    packageJson = JSON.parse(await readFile(path.join(sourceDir, "package.json"), "utf8"));
  } catch (error) {
    throw new Error(`Downloaded ${name} package.json is invalid: ${formatError(error)}`);
  }
  const isExpected =
    isRecord(packageJson) && packageJson.id === workflowId && packageJson.version === version;
  if (!isExpected) {
    throw new Error(`Downloaded ${name} identity does not match release ${version}.`);
  }
  // Looks for the file without reading it; if it is missing, the file system's own error reaches
  // the caller.
  await access(path.join(sourceDir, "index.ts"));
}
