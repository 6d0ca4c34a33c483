import { isRecord } from "@orvanta/shared/json";
import { readPublicErrorMessage, readStringProperty, WorkflowError } from "../base/errors/index.ts";
import { readPackageJson } from "./package-json.ts";

const DEPENDENCY_SECTIONS = [
  "dependencies",
  "devDependencies",
  "peerDependencies",
  "optionalDependencies",
];

/** Says what to do about an import that failed because the project's packages aren't installed. */
export function diagnoseModuleImportError(
  error: unknown,
  workflowDir: string,
  workflowName: string,
): WorkflowError | undefined {
  if (readStringProperty(error, "code") !== "ERR_MODULE_NOT_FOUND") return undefined;
  const missingModule = /Cannot find (?:package|module) '([^']*)'/
    .exec(readPublicErrorMessage(error) ?? "")?.[1]
    ?.trim();
  if (!missingModule) return undefined;
  const declared = readWorkflowDeclaredDependencies(workflowDir);
  if (declared.size === 0) return undefined;
  const problem = declared.has(missingModule)
    ? `Workflow "${workflowName}" depends on "${missingModule}" which is not installed.`
    : `Module "${missingModule}" is required by workflow "${workflowName}" but was not found. Dependencies may not be installed.`;
  return new WorkflowError({
    type: "workflow_execution",
    message: `${problem} Run "pnpm install" in the workflow directory to install dependencies.`,
    metadata: { workflow: workflowName, missingModule },
  });
}

export function readWorkflowDeclaredDependencies(workflowDir: string): Set<string> {
  const packageJson = readPackageJson(workflowDir);
  return new Set(
    DEPENDENCY_SECTIONS.map((section) => packageJson?.[section])
      .filter(isRecord)
      .flatMap(Object.keys),
  );
}
