/** What the user looks at on the home page. It outlives the page and the application. */
import { readStoredRecord, storeText } from "@orvanta/shared/browser-storage";
import { isWorkflowProjectType, type WorkflowProjectType } from "@orvanta/shared/project-types";

const HOME_PROJECTS_VIEW_STORAGE_KEY = "orvanta:home-projects-view";

export type HomeScope = "local" | "cloud";
export type HomeKind = "all" | "folder" | WorkflowProjectType;
export type HomeSort = "name" | "recent";

export interface HomeProjectsViewState {
  scope: HomeScope;
  /** As it was typed, with its blanks. */
  search: string;
  kind: HomeKind;
  sort: HomeSort;
  /** How far the list is scrolled, in pixels. */
  scrollTop: number;
}

/** Each field on its own: what can't be used takes its default. */
export function readHomeProjectsViewState(): HomeProjectsViewState {
  const { scope, search, kind, sort, scrollTop } = readStoredRecord(HOME_PROJECTS_VIEW_STORAGE_KEY);
  return {
    scope: scope === "cloud" ? "cloud" : "local",
    search: typeof search === "string" ? search : "",
    kind: kind === "folder" || isWorkflowProjectType(kind) ? kind : "all",
    sort: sort === "recent" ? "recent" : "name",
    scrollTop: typeof scrollTop === "number" && scrollTop > 0 ? scrollTop : 0,
  };
}

export function writeHomeProjectsViewState(state: HomeProjectsViewState): void {
  const { scope, search, kind, sort, scrollTop } = state;
  storeText(
    HOME_PROJECTS_VIEW_STORAGE_KEY,
    JSON.stringify({ scope, search, kind, sort, scrollTop }),
  );
}
