/** What a project declares about itself under `orvanta.projectInfo` of its `package.json`. */
import { isRecord } from "@orvanta/shared/json";

/** Of declarations and platforms. Ids that nobody knows yet are accepted too. */
export const PROJECT_INFO_ID_PATTERN = /^[a-z][a-z0-9-]*$/;

/**
 * Starts the message of each error thrown here, so that a refusal names its full field, as in
 * `orvanta.projectInfo.declarations[1]`. The reader and the writer below spell the keys out
 * themselves, so a change here alters messages only.
 */
const ROOT = "orvanta.projectInfo";

export interface WorkflowProjectInfo {
  /** Names in other languages, by locale tag. */
  localizedNames: Record<string, string>;
  declarations: string[];
  platformSupport: ProjectPlatformSupport;
}

export type ProjectPlatformSupport =
  | { mode: "agnostic" }
  | {
      mode: "specific";
      /** At least one. */
      platforms: string[];
    };

export function createDefaultWorkflowProjectInfo(): WorkflowProjectInfo {
  return { localizedNames: {}, declarations: [], platformSupport: { mode: "agnostic" } };
}

/** Always gives a fresh record, so that it also copies one that is already in order. */
export function normalizeWorkflowProjectInfo(value: unknown): WorkflowProjectInfo {
  if (!isRecord(value)) throw new Error(`${ROOT} must be an object.`);
  return {
    localizedNames: normalizeLocalizedNames(value.localizedNames),
    declarations: normalizeIds(value.declarations, `${ROOT}.declarations`),
    platformSupport: normalizePlatformSupport(value.platformSupport),
  };
}

/** A project without info has the default one; malformed info makes the package invalid. */
export function readWorkflowProjectInfo(packageJson: unknown): WorkflowProjectInfo {
  // A package or a section that is no record counts as one without info. A `projectInfo` of null
  // does not: it goes on to the normalizer, which throws.
  const section = isRecord(packageJson) ? packageJson.orvanta : undefined;
  return isRecord(section) && section.projectInfo !== undefined
    ? normalizeWorkflowProjectInfo(section.projectInfo)
    : createDefaultWorkflowProjectInfo();
}

/**
 * Gives a new record and leaves `packageJson` as it was. The info is checked before anything is
 * merged, so malformed info throws and nothing comes back.
 */
export function writeWorkflowProjectInfo(
  packageJson: Record<string, unknown>,
  info: unknown,
): Record<string, unknown> {
  const projectInfo = normalizeWorkflowProjectInfo(info);
  // A section that is no record, such as `"orvanta": 1`, gives way to one that holds the info
  // alone. Otherwise its other keys stay.
  const section = isRecord(packageJson.orvanta) ? packageJson.orvanta : {};
  return { ...packageJson, orvanta: { ...section, projectInfo } };
}

function normalizeLocalizedNames(value: unknown = {}): Record<string, string> {
  const field = `${ROOT}.localizedNames`;
  if (!isRecord(value)) throw new Error(`${field} must be an object.`);
  // Two keys can trim to one locale. The later name then wins, while locales that differ in case
  // stay apart.
  const names = new Map<string, string>();
  for (const [key, name] of Object.entries(value)) {
    const locale = key.trim();
    if (locale === "") throw new Error(`${field} contains an empty locale.`);
    if (typeof name !== "string") throw new Error(`${field}.${locale} must be a string.`);
    // A blank name is dropped without an error and does not erase an earlier one: `{ "en": "A", "
    // en ": " " }` keeps "A".
    if (name.trim() !== "") names.set(locale, name.trim());
  }
  return Object.fromEntries(names);
}

function normalizeIds(value: unknown = [], field: string): string[] {
  if (!Array.isArray(value)) throw new Error(`${field} must be an array.`);
  const ids = value.map((item, index) => {
    // What is no string becomes "", which the pattern refuses, so one message serves both faults.
    const id = typeof item === "string" ? item.trim() : "";
    if (!PROJECT_INFO_ID_PATTERN.test(id)) {
      throw new Error(`${field}[${index}] must be a lowercase identifier.`);
    }
    return id;
  });
  // Repeats are dropped after trimming, so that "web" and " web " count as one; the first keeps
  // its place.
  return [...new Set(ids)];
}

function normalizePlatformSupport(value: unknown = { mode: "agnostic" }): ProjectPlatformSupport {
  const field = `${ROOT}.platformSupport`;
  if (!isRecord(value)) throw new Error(`${field} must be an object.`);
  const { mode, platforms } = value;
  if (mode === "agnostic") {
    // Even an empty list is refused here.
    if (platforms !== undefined) {
      throw new Error(`${field}.platforms is not allowed in agnostic mode.`);
    }
    return { mode };
  }
  if (mode !== "specific") throw new Error(`${field}.mode must be "agnostic" or "specific".`);

  // Missing platforms become an empty list by the default parameter, and so fail the check of the
  // length, not that of the type.
  const ids = normalizeIds(platforms, `${field}.platforms`);
  if (ids.length === 0) throw new Error(`${field}.platforms must contain at least one platform.`);
  return { mode, platforms: ids };
}
