/** The packages that must be installed before a project runs. */
import { isRecord } from "@orvanta/shared/json";
import { assertPackageJsonRecord } from "./package-json.ts";

const NAME = "[A-Za-z0-9][A-Za-z0-9._~-]*";
const PACKAGE_NAME_PATTERN = new RegExp(`^(?:@${NAME}/)?${NAME}$`);

/** Dependencies and the peers that are not optional, sorted. */
export function listRequiredPackageDependencyNames(packageJson: unknown): string[] {
  assertPackageJsonRecord(packageJson);
  const { dependencies, peerDependencies, peerDependenciesMeta } = packageJson;
  const peers = namesOf(peerDependencies).filter((name) => {
    const meta = isRecord(peerDependenciesMeta) ? peerDependenciesMeta[name] : undefined;
    return !isRecord(meta) || meta.optional !== true;
  });
  return [...new Set([...namesOf(dependencies), ...peers])].sort((a, b) => a.localeCompare(b));
}

function namesOf(dependencies: unknown): string[] {
  return isRecord(dependencies) ? Object.keys(dependencies) : [];
}

/** Where a package lies below "node_modules"; null for what is no package name, such as a path. */
export function packageNamePathParts(packageName: string): string[] | null {
  return PACKAGE_NAME_PATTERN.test(packageName) ? packageName.split("/") : null;
}
