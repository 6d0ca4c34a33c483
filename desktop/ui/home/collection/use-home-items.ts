/*
 * Turns the workflows and folders of the store into the entries of the home page, in a chain of
 * memoized steps: list, sort, filter. The unfiltered list is returned along with the filtered one,
 * since the page tells both numbers and takes its projects from the former.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { HomeProjectsViewState } from "../view-state.ts";
import {
  filterHomeWorkspaceItems,
  listCloudItems,
  listLocalItems,
  sortHomeWorkspaceItems,
  type HomeWorkspaceItem,
} from "./items.ts";

interface HomeItems {
  all: HomeWorkspaceItem[];
  /** Those that the user wants to see, in their order. */
  visible: HomeWorkspaceItem[];
}

/** A letter in the search only filters: the entries are listed and sorted once. */
export function useHomeItems({
  scope,
  search,
  kind,
  sort,
}: Omit<HomeProjectsViewState, "scrollTop">): HomeItems {
  const workflows = useDesktopStore((state) => state.workflows);
  const folders = useDesktopStore((state) => state.localWorkspaceFolders);
  const isSignedIn = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  const { language } = useTranslation().i18n;
  // Signed out, the cloud has no entries, whatever workflows the store holds. The language is
  // handed to both listings, so another language lists anew.
  const all = useMemo(() => {
    if (scope === "local") return listLocalItems(workflows, folders, language);
    return isSignedIn ? listCloudItems(workflows, language) : [];
  }, [scope, workflows, folders, isSignedIn, language]);
  // Another order starts here, without listing again.
  const sorted = useMemo(() => sortHomeWorkspaceItems(all, sort), [all, sort]);
  const visible = useMemo(
    () => filterHomeWorkspaceItems(sorted, { search, kind }),
    [sorted, search, kind],
  );
  return { all, visible };
}
