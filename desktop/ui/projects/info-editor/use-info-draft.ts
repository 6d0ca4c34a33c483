import { useState } from "react";
import { getProjectInfo, type ProjectSummary } from "../../model/projects/index.ts";
import { readInfoDraft, type ProjectInfoDraft } from "./info-draft.ts";

/**
 * What the user has entered so far. It is read again only when something else is stored: a list that is
 * refreshed in the background, or a new cloud app, takes nothing away.
 */
export function useInfoDraft(
  project: ProjectSummary,
): [ProjectInfoDraft, (changed: Partial<ProjectInfoDraft>) => void] {
  const { id, name, local } = project;
  // A project keeps its folder when it gets another id.
  const place = local?.folderPath ?? id;
  const stored = JSON.stringify([place, name, getProjectInfo(project), local?.appCard]);
  const [entered, setEntered] = useState({ stored, draft: readInfoDraft(project) });
  if (entered.stored !== stored) setEntered({ stored, draft: readInfoDraft(project) });
  const change = (changed: Partial<ProjectInfoDraft>) =>
    setEntered((current) => ({ ...current, draft: { ...current.draft, ...changed } }));
  return [entered.draft, change];
}
