/*
 * Turns a failed import into an error that says how to mend it, or into `undefined` when there is
 * nothing to add. A missing export is looked for first, by its message alone; then a module that
 * wasn't found, which is either a path alias or something to install. The declared dependencies
 * are read from `package.json`.
 */
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import { readPublicErrorMessage, readStringProperty, WorkflowError } from "../base/errors/index.ts";
import { lateModules } from "../base/late-modules/index.ts";
import { readPackageJson } from "./package-json.ts";

const DEPENDENCY_SECTIONS = [
  "dependencies",
  "devDependencies",
  "peerDependencies",
  "optionalDependencies",
];

/** Says what to do about an import that failed, where its own message leaves that open. */
export function diagnoseModuleImportError(
  error: unknown,
  workflowDir: string,
  workflowName: string,
): WorkflowError | undefined {
  const message = readPublicErrorMessage(error) ?? "";
  const type = "workflow_execution";
  const remedy = findMissingExportRemedy(message);
  if (remedy) {
    const metadata = { workflow: workflowName };
    return new WorkflowError({ type, message: `${message}. ${remedy}`, metadata });
  }

  if (readStringProperty(error, "code") !== "ERR_MODULE_NOT_FOUND") return undefined;
  // "Cannot find package 'zod' imported from ..." gives `zod`. A message of another form gives an
  // empty name, which ends the search below.
  const [, name = ""] = /Cannot find (?:package|module) '([^']*)'/.exec(message) ?? [];
  const missingModule = name.trim();
  // A file is named by its whole path: no installation brings it.
  if (!missingModule || path.isAbsolute(missingModule)) return undefined;
  const advice = lateModules.pathAliases().isPathAlias(missingModule, workflowDir)
    ? `${message}. Path aliases of tsconfig.json aren't read: import the file by its relative path.`
    : lateModules.installation().adviseInstallation(missingModule, workflowDir, workflowName);
  const metadata = { workflow: workflowName, missingModule };
  // Without advice the result is `undefined`, not an error that merely repeats the message.
  return advice ? new WorkflowError({ type, message: advice, metadata }) : undefined;
}

function findMissingExportRemedy(message: string): string | undefined {
  const [, specifier, name] =
    /^The requested module '(.+)' does not provide an export named '(.+)'$/.exec(message) ?? [];
  // Compilers leave such an export out by themselves; they read all files at once.
  const isSource = specifier?.startsWith(".") && !specifier.endsWith(".json");
  // For `./types.ts` and `Item` this advises `export type`. Packages, JSON files and default
  // exports get no remedy, nor does a message that didn't match, as `specifier` is undefined then.
  return isSource && name !== "default"
    ? `If "${name}" is a type, pass it on with "export type".`
    : undefined;
}

export function readWorkflowDeclaredDependencies(workflowDir: string): Set<string> {
  const packageJson = readPackageJson(workflowDir);
  // Missing sections drop out, and a package named in two of them counts once. Without a readable
  // `package.json` the set is empty.
  return new Set(
    DEPENDENCY_SECTIONS.map((section) => packageJson?.[section])
      .filter(isRecord)
      .flatMap(Object.keys),
  );
}
