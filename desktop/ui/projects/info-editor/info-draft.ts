/** What the user has entered about a project, and what is to be stored of it. */
import {
  WORKFLOW_PROJECT_DECLARATION_DEFINITIONS,
  WORKFLOW_PROJECT_PLATFORM_DEFINITIONS,
  type ProjectInfoIdDefinition,
  type ProjectPlatformSupport,
  type WorkflowProjectInfo,
} from "@orvanta/shared/project-info";
import {
  createProjectAppCardDraft,
  getProjectInfo,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import type { ProjectIconDraft } from "../icon-editor/index.ts";

/** The languages in which the editor names a project. Names in others stay as they are. */
export const NAME_LOCALES = ["zh-CN", "en"] as const;

export interface ProjectInfoDraft extends ProjectIconDraft {
  name: string;
  localizedNames: Record<(typeof NAME_LOCALES)[number], string>;
  /** Of these two, only what the editor knows: ids of later versions are kept, but can't be changed. */
  declarations: readonly string[];
  platforms: readonly string[];
  platformMode: ProjectPlatformSupport["mode"];
}

export function readInfoDraft(project: ProjectSummary): ProjectInfoDraft {
  const { localizedNames, declarations, platformSupport } = getProjectInfo(project);
  const readName = (locale: string) =>
    Object.entries(localizedNames).find(([key]) => isSameLocale(key, locale))?.[1] ?? "";
  return {
    name: project.name,
    localizedNames: { "zh-CN": readName("zh-CN"), en: readName("en") },
    declarations: splitIds(declarations, WORKFLOW_PROJECT_DECLARATION_DEFINITIONS).known,
    platforms: splitIds(readPlatforms(platformSupport), WORKFLOW_PROJECT_PLATFORM_DEFINITIONS)
      .known,
    platformMode: platformSupport.mode,
    appCard: createProjectAppCardDraft(project),
    pendingImage: undefined,
    removesImage: false,
  };
}

/** What the project will store. What the editor doesn't show keeps its value and its place. */
export function createProjectInfo(
  stored: WorkflowProjectInfo,
  draft: ProjectInfoDraft,
): WorkflowProjectInfo {
  return {
    localizedNames: Object.fromEntries([
      ...Object.entries(stored.localizedNames).filter(
        ([key]) => !NAME_LOCALES.some((locale) => isSameLocale(key, locale)),
      ),
      ...NAME_LOCALES.map((locale) => [locale, draft.localizedNames[locale].trim()]).filter(
        ([, name]) => name,
      ),
    ]),
    declarations: mergeIds(
      stored.declarations,
      WORKFLOW_PROJECT_DECLARATION_DEFINITIONS,
      draft.declarations,
    ),
    platformSupport: createPlatformSupport(stored.platformSupport, draft),
  };
}

function createPlatformSupport(
  stored: ProjectPlatformSupport,
  { declarations, platformMode: mode, platforms }: ProjectInfoDraft,
): ProjectPlatformSupport {
  if (!declarations.includes("multiplatform")) return stored;
  if (mode === "agnostic") return { mode };
  const known = WORKFLOW_PROJECT_PLATFORM_DEFINITIONS;
  return { mode, platforms: mergeIds(readPlatforms(stored), known, platforms) };
}

/** A project that names its platforms must name one. */
export function isPlatformMissing(stored: WorkflowProjectInfo, draft: ProjectInfoDraft): boolean {
  const support = createPlatformSupport(stored.platformSupport, draft);
  return support.mode === "specific" && support.platforms.length === 0;
}

export function readPlatforms(support: ProjectPlatformSupport): readonly string[] {
  return support.mode === "specific" ? support.platforms : [];
}

/** The ids that the editor offers, and those that only a later version knows. */
export function splitIds(
  ids: readonly string[],
  definitions: readonly ProjectInfoIdDefinition[],
): { known: string[]; others: string[] } {
  const isKnown = (id: string) => definitions.some((definition) => definition.id === id);
  return { known: ids.filter(isKnown), others: ids.filter((id) => !isKnown(id)) };
}

/** Those that stay keep their order, new ones follow in that of the definitions. */
function mergeIds(
  stored: readonly string[],
  definitions: readonly ProjectInfoIdDefinition[],
  chosen: readonly string[],
): string[] {
  const { others } = splitIds(stored, definitions);
  const kept = stored.filter((id) => others.includes(id) || chosen.includes(id));
  const added = definitions.map(({ id }) => id).filter((id) => chosen.includes(id));
  return [...new Set([...kept, ...added])];
}

function isSameLocale(left: string, right: string): boolean {
  return left.toLowerCase() === right.toLowerCase();
}
