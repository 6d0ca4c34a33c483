/*
 * Decides what stands in place of an empty list: a call to sign in, placeholders, a failure with a
 * retry, a filter without matches, or a list with nothing in it. The checks go from what keeps the
 * list unknown to what leaves it empty, and that order must stay. Otherwise a filter would be
 * blamed, or the list called empty, before it has been read.
 */
import { PackageOpen, Plus, Search, UserRound, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { EmptyState, FailedState, Ring } from "../../kit/states/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { dismissError, loadWorkflows, useDesktopStore } from "../../store/index.ts";
import { OpenFolderButton } from "../open-folder-button.tsx";
import type { HomeView } from "../use-home-view.ts";
import type { HomeScope } from "../view-state.ts";
import styles from "./collection.module.css";

const PLACEHOLDERS = 6;

export interface EmptyCollectionProps {
  /**
   * Just the parts used here, so a caller needs no whole HomeView.
   */
  view: Pick<HomeView, "scope" | "isFiltered" | "reset">;
  onNewProject: () => void;
  onOpenLogin: () => void;
}

/** Says why there is nothing, and what to do about it. */
export function EmptyCollection({ view, onNewProject, onOpenLogin }: EmptyCollectionProps) {
  const { t } = useTranslation("desktop");
  const isLocal = view.scope === "local";
  const isSignedIn = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  // Has to stand above the first return, even though a signed-out user's status goes unused: React
  // requires the same hooks at each draw.
  const status = useListStatus(view.scope);
  // Comes before the status, or someone signed out could be shown placeholders or a failure
  // instead of the way to sign in. The local list needs no account and passes by.
  if (!isLocal && !isSignedIn) {
    return (
      <EmptyState
        icon={<PackageOpen />}
        title={t("loginToViewCloudProjects")}
        description={t("loginToViewCloudProjectsDescription")}
        actions={
          <Button variant="primary" onClick={onOpenLogin}>
            <UserRound />
            {t("login")}
          </Button>
        }
      />
    );
  }
  if (status === "loading") return <LoadingCards />;
  if (status === "failed") {
    return (
      <FailedState
        // Why it failed is told as an alert already.
        role="status"
        title={t("listLoadFailed")}
        onRetry={() => {
          // The old alert goes first. Cleared after the new attempt has begun, an error raised by
          // that attempt could vanish with it.
          dismissError();
          void loadWorkflows({ selectDefault: false });
        }}
      />
    );
  }
  // Holds for both scopes, which differ here in their texts alone. The filter may be hiding
  // entries, so resetting it is the way out that is offered.
  if (view.isFiltered) {
    return (
      <EmptyState
        icon={<Search />}
        title={t(isLocal ? "noMatchingWorkspaces" : "noMatchingProjects")}
        description={t(
          isLocal ? "noMatchingWorkspacesDescription" : "noMatchingProjectsDescription",
        )}
        actions={
          <Button onClick={view.reset}>
            <X />
            {t("resetFilter")}
          </Button>
        }
      />
    );
  }
  if (!isLocal) {
    return (
      <EmptyState
        icon={<PackageOpen />}
        title={t("noCloudProjects")}
        description={t("noCloudProjectsDescription")}
      />
    );
  }
  return (
    <EmptyState
      icon={<PackageOpen />}
      title={t("noLocalWorkspaces")}
      description={t("noLocalWorkspacesDescription")}
      actions={
        <>
          <Button variant="primary" onClick={onNewProject}>
            <Plus />
            {t("newProject")}
          </Button>
          <OpenFolderButton />
        </>
      }
    />
  );
}

/** An empty list tells nothing as long as nobody has read it. */
function useListStatus(scope: HomeScope): "loading" | "failed" | "read" {
  return useDesktopStore(({ loading, localProjectsHydrated, serverWorkflowsStatus }) => {
    if (scope === "local") {
      // Those of the server may still be on their way.
      if (localProjectsHydrated) return "read";
      // Nothing read and nothing under way counts as failed, which brings up the retry.
      return loading ? "loading" : "failed";
    }
    // While something loads, the answer is "loading" whatever the last attempt brought, so a retry
    // replaces the failure with placeholders. "unread" counts as loading, too, so no failure shows
    // before the first attempt has begun. That leaves "failed" or "read" to be returned as it is.
    if (loading || serverWorkflowsStatus === "unread") return "loading";
    return serverWorkflowsStatus;
  });
}

/**
 * The places never change their order, so the index will do as key. Role and label sit on the
 * container, by which the loading is named once and not for each placeholder.
 */
function LoadingCards() {
  const { t } = useTranslation("desktop");
  return (
    <div role="status" aria-busy aria-label={t("loadingProject")} className={styles.loading}>
      {Array.from({ length: PLACEHOLDERS }, (_, place) => (
        <span key={place}>
          <Ring />
        </span>
      ))}
    </div>
  );
}
