import { create } from "zustand";
import { getProjectInfo, type ProjectSummary } from "../../model/projects/index.ts";
import { readInfoDraft, type ProjectInfoDraft } from "./info-draft.ts";

interface EnteredInfo {
  draft: ProjectInfoDraft;
  /** What the project had stored then. */
  stored: string;
}

/** What is not saved yet, by the places of the projects. */
const useEnteredInfo = create<Record<string, EnteredInfo | undefined>>()(() => ({}));

/**
 * What the user has entered so far, also before a look elsewhere, such as to sign in. It gives way only when
 * something else is stored: a list that is refreshed in the background, or a new cloud app, takes nothing away.
 */
export function useInfoDraft(
  project: ProjectSummary,
): [ProjectInfoDraft, (changed: Partial<ProjectInfoDraft>) => void] {
  const place = getPlace(project);
  const stored = JSON.stringify([project.name, getProjectInfo(project), project.local?.appCard]);
  const readDraft = (entered: EnteredInfo | undefined) =>
    entered?.stored === stored ? entered.draft : readInfoDraft(project);
  const change = (changed: Partial<ProjectInfoDraft>) =>
    useEnteredInfo.setState(({ [place]: entered }) => ({
      [place]: { stored, draft: { ...readDraft(entered), ...changed } },
    }));
  return [readDraft(useEnteredInfo((all) => all[place])), change];
}

/** For what is saved by now, or shall not be. */
export function forgetInfoDraft(project: ProjectSummary): void {
  useEnteredInfo.setState({ [getPlace(project)]: undefined });
}

/** A project keeps its folder when it gets another id. */
function getPlace({ id, local }: ProjectSummary): string {
  return local?.folderPath ?? id;
}
