/**
 * How a project gets another package id, whoever gives it. Its runs keep their values under that id, or
 * under the name of its folder while it has none, so the values have to come along.
 */
import { updatePackageJson } from "@orvanta/shared/project-files";
import { copyLocalKVWorkflow, resolveDefaultLocalKVRoot } from "../key-values/index.ts";

export interface PackageIdChange {
  folder: string;
  /** The name under which the project has run so far. */
  workflowName: string;
  packageId: string;
}

/**
 * Writes the id, once the values of runs from a terminal are there under it. Projects in folders of the
 * same name share those, so the others keep them.
 */
export async function changePackageId(
  { folder, workflowName, packageId }: PackageIdChange,
  env = process.env,
): Promise<void> {
  for (const rootDir of listSharedStores(env)) {
    try {
      await copyLocalKVWorkflow({ rootDir, workflowName, nextWorkflowName: packageId });
    } catch (error) {
      // No run can read a damaged store, and it is not this project's alone.
      console.warn(`[orvanta] values in ${rootDir} don't follow to id ${packageId}:`, error);
    }
  }
  await updatePackageJson(folder, (packageJson) =>
    packageJson.id === packageId ? packageJson : { ...packageJson, id: packageId },
  );
}

/** All that there may be: a run need not have had the variables that are set now. */
function listSharedStores(env: NodeJS.ProcessEnv): Set<string> {
  // With a name of their own, persistent values don't depend on the id.
  const isNamed = Boolean(env["WORKFLOW_PERSISTENT_VALUE_WORKFLOW_NAME"]?.trim());
  const persistentValues = isNamed ? "" : env["WORKFLOW_PERSISTENT_VALUE_STORE_DIR"];
  const named = [env["WORKFLOW_KV_STORE_DIR"], persistentValues];
  return new Set([resolveDefaultLocalKVRoot(), ...named.flatMap((folder) => folder?.trim() || [])]);
}
