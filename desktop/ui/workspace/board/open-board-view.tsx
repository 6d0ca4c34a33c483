/*
 * Lays out an open board: its page, the panel for its configurations and a warning with a retry.
 * The active configuration's stored values are merged with the unsaved drafts, and the result goes
 * both to the form and to the page, so the page follows an edit before it is saved. The width of
 * the view itself decides whether the panel stands beside the board or opens as a drawer. The
 * drafts belong to the caller; this component subscribes to them and drops those whose
 * configuration is gone.
 */
import { translateOrvantaI18nDescriptor, type OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import {
  createInjectedKanbanParams,
  sanitizeKanbanValues,
  type DataSourceRevision,
  type KanbanInjectedConfiguration,
} from "@orvanta/shared/kanban-project";
import { ChevronsUpDown, RotateCw, SlidersHorizontal } from "lucide-react";
import { useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button } from "../../kit/controls/index.ts";
import { Dialog, DialogContent } from "../../kit/overlays/index.ts";
import { Sheet } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import styles from "./board-view.module.css";
import {
  ConfigurationPanel,
  type BoardConfigurations,
  type ConfigurationDrafts,
} from "./configurations/index.ts";
import { BoardPageView, type BoardFrame } from "./page/index.ts";

export interface OpenBoard {
  frame: BoardFrame;
  configurations: BoardConfigurations;
  /** Of the data that it reads, as it stands now. */
  revisions: readonly DataSourceRevision[];
  /** Why some of that data is missing, or may be out of date. */
  dataSourceWarning?: OrvantaI18nDescriptor;
}

interface OpenBoardViewProps {
  projectName: string;
  board: OpenBoard;
  /** Why its page may not go on for long. */
  error?: string;
  /**
   * Handed in, so unsaved changes do not depend on this view staying mounted.
   */
  drafts: ConfigurationDrafts;
  onRetry(): void;
}

/** Up to this width of its own, the board covers the view and its parameters come on request. */
const NARROW_PX = 760;

export function OpenBoardView(props: OpenBoardViewProps) {
  const { projectName, board, error, drafts, onRetry } = props;
  const { t } = useTranslation("common");
  const draftsState = useStore(drafts.store);
  // State instead of a ref object, so that the width is observed as soon as the element exists.
  const [view, setView] = useState<HTMLElement | null>(null);
  const isNarrow = useIsNarrow(view);
  const [isDrawerOpen, setIsDrawerOpen] = useState(false);

  const { params, configurations, activeConfigurationId } = board.configurations;
  // Runs on draft changes as well, since a save may fail after its configuration has left the
  // list. Dropping a draft changes the store and runs this once more; with nothing left to drop,
  // the store stays as it is and the cycle ends.
  useEffect(() => drafts.forgetUnlisted(configurations), [drafts, draftsState, configurations]);
  // Undefined when the active id is not in the list; the panel is then not rendered and the page
  // gets no configuration.
  const active = configurations.find(({ id }) => id === activeConfigurationId);
  // Drafts win over stored values: stored size "0" and colour "red" with a drafted size "1" give
  // size "1" and colour "red". The merged values are then checked against the parameters.
  const values = sanitizeKanbanValues(
    params,
    active ? { ...active.values, ...draftsState.edited.get(active.id) } : {},
  );
  // Built anew on each render, so it is compared by content before the page sees it.
  const configuration = useUnchanged<KanbanInjectedConfiguration | undefined>(
    active && {
      id: active.id,
      name: active.name,
      params: createInjectedKanbanParams(params, values),
    },
  );
  // Created once and placed either in the side sheet or in the drawer, so both show the same
  // panel.
  const panel = active && (
    <ConfigurationPanel
      configurations={board.configurations}
      active={active}
      values={values}
      drafts={drafts}
      draftsState={draftsState}
    />
  );
  const title = t("kanbanPreviewTitle", { name: projectName });
  const { dataSourceWarning } = board;
  // An error of the page takes precedence over a warning about its data, as there is room for one
  // message.
  const warning =
    error ?? (dataSourceWarning && translateOrvantaI18nDescriptor(dataSourceWarning, ""));
  return (
    <div ref={setView} className={styles.view}>
      {panel && !isNarrow && (
        <Sheet aria-label={t("kanbanConfiguration")} className={styles.panel}>
          {panel}
        </Sheet>
      )}
      <Sheet aria-label={title} className={styles.board}>
        {panel && isNarrow && (
          <button type="button" className={styles.bar} onClick={() => setIsDrawerOpen(true)}>
            <SlidersHorizontal />
            <span>{t("params")}</span>
            <strong>{active.name}</strong>
            <ChevronsUpDown />
          </button>
        )}
        <BoardPageView
          frame={board.frame}
          title={title}
          configuration={configuration}
          revisions={board.revisions}
          onRetry={onRetry}
        />
        {/* Below the page, which must not jump under the user's hand: a lost connection comes and goes. */}
        {warning && (
          <Alert tone="warning" message={warning} className={styles.warning}>
            <Button size="sm" onClick={onRetry}>
              <RotateCw />
              {t("retry")}
            </Button>
          </Alert>
        )}
      </Sheet>
      {panel && isNarrow && isDrawerOpen && (
        <Dialog onOpenChange={setIsDrawerOpen}>
          <DialogContent
            aria-label={t("kanbanConfiguration")}
            closeLabel={t("closeParams")}
            className={styles.drawer}
          >
            {panel}
          </DialogContent>
        </Dialog>
      )}
    </div>
  );
}

/** The page of the board hears of every new object, so one that says the same is none. */
function useUnchanged<Value>(value: Value): Value {
  // Compares by serialised text, so the value must survive a JSON round trip, and the same keys in
  // another order count as a change. Undefined has no JSON text and is passed on as it is.
  const json = JSON.stringify(value);
  return useMemo(() => (json === undefined ? undefined : JSON.parse(json)), [json]);
}

/**
 * Measures the element and not the window, so a resized neighbour counts too. At 760 pixels the
 * view is narrow, at 761 it is not.
 */
function useIsNarrow(view: HTMLElement | null): boolean {
  const [isNarrow, setIsNarrow] = useState(false);
  useEffect(() => {
    if (!view) return undefined;
    // The observer also reports once when observation starts, which supplies the first
    // measurement; until then the view counts as wide.
    const observer = new ResizeObserver(() => setIsNarrow(view.clientWidth <= NARROW_PX));
    observer.observe(view);
    return () => observer.disconnect();
  }, [view]);
  return isNarrow;
}
