import { linkOwnPackages } from "@orvanta/shared/project-package/folder";
import { readWorkflowDeclaredDependencies } from "./missing-module.ts";

const PACKAGE_NAME = /^(?:@[\w.~-]+\/)?\w[\w.~-]*$/;

/** What to do about a package that a project imports but doesn't have. It sees to it that npm can do so. */
export function adviseInstallation(
  missingModule: string,
  workflowDir: string,
  workflowName: string,
): string | undefined {
  const declared = readWorkflowDeclaredDependencies(workflowDir);
  if (declared.size === 0 || !PACKAGE_NAME.test(missingModule)) return undefined;
  const problem = declared.has(missingModule)
    ? `Workflow "${workflowName}" depends on "${missingModule}" which is not installed.`
    : `Module "${missingModule}" is required by workflow "${workflowName}" but was not found. Dependencies may not be installed.`;
  linkOwnPackages(workflowDir);
  const command = declared.has(missingModule) ? "npm install" : `npm install ${missingModule}`;
  return `${problem} Run "${command}" in the workflow directory to install dependencies.`;
}
