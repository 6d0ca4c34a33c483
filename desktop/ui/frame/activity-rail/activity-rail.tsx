import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { Settings } from "lucide-react";
import { useState, type KeyboardEvent, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { findNextPlace } from "../../kit/focus/index.ts";
import type { WorkspaceView } from "../../store/index.ts";
import {
  getWorkspaceActivityItems,
  isWorkspaceViewOffered,
  readWorkspacePlace,
} from "../../workspace/views/index.ts";
import styles from "./activity-rail.module.css";
import { AssistantToggle, type AssistantToggleProps } from "./assistant-toggle.tsx";

interface WorkspaceActivityRailProps extends AssistantToggleProps {
  activeView: WorkspaceView;
  projectType?: WorkflowProjectType;
  /** Whether a folder is open in place of a project. */
  folderMode?: boolean;
  /** Only an answer of exactly false refuses. It may come later. */
  onSelectView: (view: WorkspaceView) => unknown;
  onOpenSettings: () => void;
  /** Receives the tab of the active view. */
  focusEntryRef?: Ref<HTMLButtonElement>;
}

const createTabId = (view: WorkspaceView) => `workspace-activity-${view}`;

/** The bar at the left edge that leads to the views of the workspace. */
export function WorkspaceActivityRail(props: WorkspaceActivityRailProps) {
  const { activeView, projectType, folderMode = false, onSelectView, onOpenSettings } = props;
  const { t } = useTranslation("desktop");
  const place = readWorkspacePlace(folderMode, projectType);
  const items = getWorkspaceActivityItems().filter(({ view }) =>
    isWorkspaceViewOffered(view, place),
  );

  /** A view that takes the focus leaves it to whoever walks by with the keys. */
  const [isWalked, setIsWalked] = useState(false);

  async function requestViewSelection(view: WorkspaceView): Promise<void> {
    let accepted: unknown = false;
    try {
      accepted = await onSelectView(view);
    } finally {
      const tabId = createTabId(accepted === false ? activeView : view);
      // Later than a question that was asked meanwhile gives its focus back.
      setTimeout(() => document.getElementById(tabId)?.focus());
    }
  }

  /** The arrows lead to a view at once, as a click does; the focus may not have caught up with the last one. */
  function moveFocus(event: KeyboardEvent): void {
    const index = items.findIndex(({ view }) => view === activeView);
    const next = findNextPlace(event.key, index, items.length);
    if (next === undefined) return;
    event.preventDefault();
    setIsWalked(true);
    void requestViewSelection(items[next]!.view);
  }

  return (
    <nav className={styles.rail} aria-label={t("workspaceRailAria")}>
      <div
        role="tablist"
        aria-label={t("projectWorkspaceAria")}
        aria-orientation="vertical"
        data-walked={isWalked || undefined}
        className={styles.views}
      >
        {items.map(({ view, label, description, icon: Icon }) => {
          const isActive = view === activeView;
          return (
            <button
              key={view}
              ref={isActive ? props.focusEntryRef : undefined}
              type="button"
              role="tab"
              id={createTabId(view)}
              aria-controls={`workspace-view-${view}`}
              aria-selected={isActive}
              aria-label={t("activityItemAriaLabel", { label, description })}
              title={description}
              tabIndex={isActive ? 0 : -1}
              onClick={() => {
                setIsWalked(false);
                void requestViewSelection(view);
              }}
              onKeyDown={moveFocus}
            >
              <Icon />
              <span>{label}</span>
            </button>
          );
        })}
      </div>
      {props.onOpenDeveloperAssistant && <AssistantToggle {...props} />}
      <button
        type="button"
        aria-label={t("settingsAria")}
        title={t("openDesktopSettings")}
        onClick={onOpenSettings}
      >
        <Settings />
        <span>{t("settings")}</span>
      </button>
    </nav>
  );
}
