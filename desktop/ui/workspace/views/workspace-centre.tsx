/*
 * Shows the room of the chosen view and, while the store has a diagnostic to show, a drawer next
 * to it. Each has its own `LateView`, so the two load apart. The room is keyed by its view and
 * starts afresh when that changes, whereas the drawer keeps its place.
 */
import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateView } from "../../kit/late-view/index.ts";
import { joinClassNames } from "../../kit/theme/index.ts";
import { readShownDiagnostic, useDesktopStore, type WorkspaceView } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "./room-props.ts";
import styles from "./workspace-centre.module.css";
import { findWorkspaceView } from "./workspace-views.ts";

/**
 * `lazy` wants a module with a default export, so the named one is wrapped. The import starts when
 * the drawer is first rendered.
 */
const WorkspaceDiagnosticDrawer = lazy(async () => ({
  default: (await import("../diagnostics/index.ts")).WorkspaceDiagnosticDrawer,
}));

interface WorkspaceCentreProps extends WorkspaceRoomProps {
  view: WorkspaceView;
}

/** The view in sight, as the panel of its tab in the rail. What lies behind a run stays beside any view. */
export function WorkspaceCentre({ view, ...room }: WorkspaceCentreProps) {
  const { t } = useTranslation("desktop");
  const { label, Room } = findWorkspaceView(view);
  const diagnosticView = useDesktopStore(readShownDiagnostic);
  return (
    <section
      role="tabpanel"
      id={`workspace-view-${view}`}
      aria-labelledby={`workspace-activity-${view}`}
      className={joinClassNames(styles.centre, diagnosticView && styles.inspected)}
    >
      <LateView key={view} label={t(label)}>
        {Room && <Room {...room} />}
      </LateView>
      {diagnosticView && (
        <LateView label={t("diagramDiagnosticLabel")}>
          <WorkspaceDiagnosticDrawer view={diagnosticView} />
        </LateView>
      )}
    </section>
  );
}
