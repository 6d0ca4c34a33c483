import { readFile } from "node:fs/promises";
import path from "node:path";
import { isRecord, parseJsonFile, readFilledString } from "@orvanta/shared/json";
import satisfies from "semver/functions/satisfies.js";
import valid from "semver/functions/valid.js";

/** The package that a project pins in its `devDependencies`. */
export const ORVANTA_CORE_PACKAGE_NAME = "orvanta";

/** An alpha version with its date; the part before the hyphen is the release that it leads to. */
export const WORKFLOW_ALPHA_VERSION_PATTERN = /^(\d+\.\d+\.\d+)-\d{11}$/;

interface CoreCompatibility {
  compatible: boolean;
  hostCoreVersion: string;
  requiredCoreVersion: string;
  requiredRange: string;
}

/** The version when it is written exactly as such, without a "v", a range or build metadata. */
export function normalizeExactVersion(value: string, label = "version"): string {
  const version = value.trim();
  if (valid(version) !== version) {
    throw new Error(`${label} "${value}" must be an exact SemVer version.`);
  }
  return version;
}

export function readRequiredCoreVersion(packageJson: unknown): string {
  if (!isRecord(packageJson)) throw new Error("Workflow package.json root must be an object.");
  const { devDependencies } = packageJson;
  const version = isRecord(devDependencies)
    ? readFilledString(devDependencies[ORVANTA_CORE_PACKAGE_NAME])
    : undefined;
  if (!version) {
    throw new Error(
      "Workflow package.json must declare devDependencies.orvanta as an exact version.",
    );
  }
  return normalizeExactVersion(version, "Orvanta Core requirement");
}

export function evaluateCoreCompatibility(
  hostVersion: string,
  requiredVersion: string,
): CoreCompatibility {
  const hostCoreVersion = normalizeExactVersion(hostVersion, "Host Core version");
  const requiredCoreVersion = normalizeExactVersion(requiredVersion, "Required Core version");
  const requiredRange = `^${requiredCoreVersion}`;
  // A project that asks for a release may run on the alphas that lead to it.
  const alpha = WORKFLOW_ALPHA_VERSION_PATTERN.exec(hostCoreVersion);
  const tested = alpha && !requiredCoreVersion.includes("-") ? alpha[1]! : hostCoreVersion;
  const compatible = satisfies(tested, requiredRange);
  return { compatible, hostCoreVersion, requiredCoreVersion, requiredRange };
}

export function assertCoreCompatibility(
  hostVersion: string,
  requiredVersion: string,
): CoreCompatibility {
  const result = evaluateCoreCompatibility(hostVersion, requiredVersion);
  if (!result.compatible) {
    throw new Error(
      `Workflow requires Core ${result.requiredCoreVersion}, but this host provides Core ${result.hostCoreVersion}. ` +
        `Install or publish the workflow with a Core version compatible with ${result.requiredRange}.`,
    );
  }
  return result;
}

/** Refuses a project that was written for another version of the runtime library. */
export async function assertLocalProjectCoreCompatible(
  projectFolder: string,
  hostCoreVersion: string,
): Promise<string> {
  const text = await readFile(path.join(projectFolder, "package.json"), "utf8");
  const required = readRequiredCoreVersion(parseJsonFile(text));
  return assertCoreCompatibility(hostCoreVersion, required).requiredCoreVersion;
}
