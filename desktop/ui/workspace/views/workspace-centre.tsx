import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { LateView } from "../../kit/late-view/index.ts";
import type { WorkspaceView } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "./room-props.ts";
import styles from "./workspace-centre.module.css";
import { findWorkspaceView } from "./workspace-views.ts";

interface WorkspaceCentreProps extends WorkspaceRoomProps {
  view: WorkspaceView;
}

/** The view in sight, as the panel of its tab in the rail. */
export function WorkspaceCentre({ view, ...room }: WorkspaceCentreProps) {
  const { t } = useTranslation("desktop");
  const { label, Room } = findWorkspaceView(view);
  const { onDirtyChange } = room;
  // What a room held is gone with it.
  useEffect(() => () => onDirtyChange(false), [view, onDirtyChange]);
  return (
    <section
      role="tabpanel"
      id={`workspace-view-${view}`}
      aria-labelledby={`workspace-activity-${view}`}
      className={styles.centre}
    >
      <LateView key={view} label={t(label)}>
        {Room && <Room {...room} />}
      </LateView>
    </section>
  );
}
