/*
 * Draws the search field, the type filter and the sort order, and keeps no state of its own. The
 * values come from `view`, and an edit goes back through `view.change` with just the field that it
 * touches, so the other two stay as they are. The button that calls `view.reset` is there only
 * while `view.isChanged` holds.
 */
import { WORKFLOW_PROJECT_TYPE_DEFINITIONS } from "@orvanta/shared/project-types";
import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button, SearchField, Select } from "../../kit/controls/index.ts";
import type { HomeView } from "../use-home-view.ts";
import type { HomeKind, HomeSort } from "../view-state.ts";
import styles from "./collection.module.css";

/** Finds, filters and sorts the entries. */
export function Toolbar({ view }: { view: HomeView }) {
  const { t } = useTranslation("desktop");
  // The project types carry a `labelKey` that is looked up in "common"; the other texts here come
  // from "desktop".
  const { t: tc } = useTranslation("common");
  // Chooses between the wording for workspaces and that for projects. It also decides on the
  // "folder" option, as the cloud's entries are listed from workflows alone.
  const isLocal = view.scope === "local";
  return (
    <div
      role="search"
      aria-label={t(isLocal ? "workspaceFilterSort" : "projectFilterSort")}
      className={styles.toolbar}
    >
      <SearchField
        className={styles.search}
        aria-label={t(isLocal ? "searchWorkspace" : "searchProject")}
        placeholder={t(isLocal ? "searchWorkspacePlaceholder" : "searchProjectPlaceholder")}
        autoComplete="off"
        spellCheck={false}
        value={view.search}
        onChange={(event) => view.change({ search: event.target.value })}
      />
      <Select
        aria-label={t(isLocal ? "filterByWorkspaceType" : "filterByProjectType")}
        value={view.kind}
        onChange={(event) => view.change({ kind: event.target.value as HomeKind })}
      >
        <option value="all">{t("allTypes")}</option>
        {WORKFLOW_PROJECT_TYPE_DEFINITIONS.map(({ id, labelKey }) => (
          <option key={id} value={id}>
            {tc(labelKey)}
          </option>
        ))}
        {isLocal && <option value="folder">{t("folderWorkspaceType")}</option>}
      </Select>
      <Select
        aria-label={t(isLocal ? "workspaceSortAriaLabel" : "projectSortAriaLabel")}
        value={view.sort}
        onChange={(event) => view.change({ sort: event.target.value as HomeSort })}
      >
        <option value="name">{t("sortByName")}</option>
        <option value="recent">{t("sortByRecentEdit")}</option>
      </Select>
      {view.isChanged && (
        <Button variant="ghost" onClick={view.reset}>
          <X />
          {t("reset")}
        </Button>
      )}
    </div>
  );
}
