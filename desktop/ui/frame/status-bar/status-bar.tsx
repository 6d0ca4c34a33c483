/*
 * Draws the footer from two sources: fields picked from the desktop store, and the drafts
 * registered by the view in sight. Both go through the formatters of status-texts, which return
 * finished strings, so this component only decides what to show: a busy label takes the place of
 * the status, and the status becomes a button when the server can be tried again.
 */
import { useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { Ring, StatusDot } from "../../kit/states/index.ts";
import { listDrafts, watchRegisteredWork } from "../../kit/unsaved-work/index.ts";
import { useDesktopStore, type DesktopState } from "../../store/index.ts";
import type { FrameView } from "../navigation/index.ts";
import { StatusBarDesktopVersion } from "./desktop-version.tsx";
import styles from "./status-bar.module.css";
import {
  formatBusyLabel,
  formatConnectionLabel,
  formatStatus,
  type StatusFields,
} from "./status-texts.ts";

interface StatusBarProps {
  view: FrameView;
  /** Opens the settings at the section that manages updates. */
  onOpenSettings(): void;
  /**
   * Without it the status stays plain text, even when the server isn't reached.
   */
  onRetryConnection?(): void;
}

/**
 * Idle has no tone, and also stands for a window without a server address.
 */
const TONES = { idle: undefined, connected: "success", error: "danger" } as const;

/** Where the user is, whether everything is saved, and whether the server is reached. */
export function StatusBar({ view, onOpenSettings, onRetryConnection }: StatusBarProps) {
  // The texts follow the language.
  const { t } = useTranslation("desktop");
  // pickStatusFields builds a new object at each call. The shallow comparison looks at its fields
  // instead, and without it every result would count as a change.
  const state = useDesktopStore(useShallow(pickStatusFields));
  // Drafts are kept outside the store, so they need a subscription of their own.
  const hasDraft = useSyncExternalStore(watchRegisteredWork, hasDraftInView);
  const { connection } = state;
  const busyLabel = formatBusyLabel(state, view);
  const status = formatStatus(state, view, hasDraft);
  const label = formatConnectionLabel(connection);
  const hasServer = connection.serverUrl.trim() !== "";
  // Without an address the stored status doesn't count: an "error" is shown as "idle", and no
  // retry is offered.
  const shownStatus = hasServer ? connection.status : "idle";
  // Retrying is offered for "idle" as well as "error". The value may be the callback itself, so it
  // serves only as a condition.
  const canRetry = hasServer && shownStatus !== "connected" && onRetryConnection;
  return (
    <footer
      className={styles.bar}
      data-slot="desktop-statusbar"
      aria-label={t("desktopStatus")}
      aria-busy={busyLabel !== undefined}
    >
      <div className={styles.status} aria-live="polite" aria-atomic>
        <StatusDot tone={TONES[shownStatus]} />
        {canRetry ? (
          <button
            type="button"
            title={t("retryConnectionTitle")}
            aria-label={t("retryConnectionAria", { label })}
            aria-description={busyLabel ?? status}
            onClick={onRetryConnection}
          >
            {busyLabel ?? status}
          </button>
        ) : (
          <span title={describeAccount(connection)}>{busyLabel ?? status}</span>
        )}
      </div>
      {busyLabel !== undefined && (
        // What is done stands beside it, and is told there.
        <span className={styles.busy}>
          <Ring />
          {t("processing")}
        </span>
      )}
      <StatusBarDesktopVersion onOpenSettings={onOpenSettings} />
    </footer>
  );
}

/**
 * Gives a boolean rather than the list, so that React compares equal values as equal: going from
 * one draft to two renders nothing new.
 */
const hasDraftInView = () => listDrafts("view").length > 0;

/** The texts are made only when one of these changes, which no key stroke and no streamed word does. */
function pickStatusFields(state: DesktopState): StatusFields {
  const { connection, projectAction, loading, structureLoading } = state;
  const { workflows, selectedWorkflow, selectedProjectSource } = state;
  const { structure, dirtyFilePaths } = state;
  return {
    connection,
    projectAction,
    loading,
    structureLoading,
    workflows,
    selectedWorkflow,
    selectedProjectSource,
    structure,
    dirtyFilePaths,
  };
}

/** Whose account it is, and where. */
function describeAccount({ serverUrl, user }: DesktopState["connection"]): string | undefined {
  // Without a user there is no tooltip. Empty parts are dropped before joining, so a user without
  // a display name leaves no stray separator.
  return user && [user.displayName, user.email, serverUrl].filter(Boolean).join(" · ");
}
