/*
 * Shows the diagram or the logs of a run in a resizable panel whose width, visibility and current
 * view are kept in the desktop store. Both views are loaded lazily through the same two functions
 * that loadDiagnosticViews calls ahead of time. The drawer measures the room around it, limits its
 * width to that, and mounts the view only once the measure is known.
 */
import { FileText, Network, X } from "lucide-react";
import { lazy, useRef } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { useReturnFocus } from "../../kit/focus/index.ts";
import { LateView } from "../../kit/late-view/index.ts";
import { ResizableWorkspacePanel, useSurroundingWidth } from "../../kit/panels/index.ts";
import { PanelHeader, Sheet } from "../../kit/sheets/index.ts";
import { formatDiagnosticViewLabel } from "../../model/runs/index.ts";
import {
  closeWorkspaceDiagnostic,
  setWorkspaceDiagnosticHidden,
  setWorkspaceDiagnosticWidth,
  useDesktopStore,
  WORKSPACE_PANEL_LIMITS,
  type WorkspaceDiagnosticView,
} from "../../store/index.ts";
import { CancelShownRun } from "./cancel-shown-run.tsx";
import styles from "./diagnostic-drawer.module.css";

/** What the view beside it keeps, with the gap between them, however wide the user likes the drawer. */
const WIDTH_BESIDE = 488;

/**
 * React's lazy expects a module with a default export, so the named export is wrapped in one.
 */
const loadDiagram = async () => ({ default: (await import("./diagram-view.tsx")).DiagramView });
const loadLogs = async () => ({ default: (await import("./logs/index.ts")).LogsView });

/** Called when there is nothing better to do: then both open at once. */
export async function loadDiagnosticViews(): Promise<void> {
  // The module system keeps what has been imported, so the later call by lazy finds the same
  // module. The promise rejects if either import fails.
  await Promise.all([loadDiagram(), loadLogs()]);
}

/**
 * The lazy components are made once, outside of any render. Made inside the drawer, they would be
 * new component types at each render, and the view would lose its state.
 */
const views = {
  diagram: {
    Icon: Network,
    panelLabel: "diagramDiagnosticLabel",
    description: "diagnosticDrawerDiagramDescription",
    View: lazy(loadDiagram),
  },
  logs: {
    Icon: FileText,
    panelLabel: "runLogsLabel",
    description: "diagnosticDrawerLogsDescription",
    View: lazy(loadLogs),
  },
} as const;

/** A second sheet at the right, with what lies behind the result of the selected run. */
export function WorkspaceDiagnosticDrawer({ view }: { view: WorkspaceDiagnosticView }) {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const sheet = useRef<HTMLElement>(null);
  useReturnFocus(sheet);
  const { minWidth, maxWidth } = WORKSPACE_PANEL_LIMITS.diagnostics;
  // Stays infinite until the width around the sheet has been measured, since taking 488 from
  // infinity changes nothing. The view below waits for a finite number.
  const room = useSurroundingWidth(sheet, "[role=tabpanel]") - WIDTH_BESIDE;
  // The lower limit wins over the room. With limits of 300 and 900, a surrounding width of 1200
  // leaves 712, so the drawer may grow to 712; a width of 700 leaves 212, and it still gets 300.
  const widest = Math.max(minWidth, Math.min(maxWidth, room));
  // This is the width the user chose. It is cut down only for display, so a narrow window does not
  // overwrite it and the drawer grows back with the window.
  const width = useDesktopStore((state) => state.workspaceLayout.diagnostics.width);
  const { Icon, panelLabel, description, View } = views[view];
  const title = formatDiagnosticViewLabel(view);
  return (
    <ResizableWorkspacePanel
      className={styles.drawer}
      label={td(panelLabel)}
      width={Math.min(width, widest)}
      minWidth={minWidth}
      maxWidth={widest}
      resizeEdge="left"
      onWidthChange={setWorkspaceDiagnosticWidth}
      onHiddenChange={setWorkspaceDiagnosticHidden}
    >
      <Sheet ref={sheet} aria-label={td(panelLabel)}>
        <PanelHeader
          icon={<Icon />}
          title={title}
          description={t(description)}
          actions={
            <>
              <CancelShownRun />
              <DesktopIconButton
                title={t("diagnosticDrawerClose", { title })}
                onClick={closeWorkspaceDiagnostic}
              >
                <X />
              </DesktopIconButton>
            </>
          }
        />
        {/* Only now there is room for it: the diagram fits itself to that when it comes. */}
        {Number.isFinite(room) && (
          <LateView key={view} label={title}>
            <View />
          </LateView>
        )}
      </Sheet>
    </ResizableWorkspacePanel>
  );
}
