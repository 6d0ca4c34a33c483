import { PanelLeftOpen, PanelRightOpen } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../controls/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { PanelHandle } from "./handle.tsx";
import styles from "./resizable-panel.module.css";

interface ResizableWorkspacePanelProps {
  /** Names the panel, also in what its handle says. */
  label: string;
  hidden?: boolean;
  width: number;
  minWidth: number;
  maxWidth: number;
  /** The edge with the handle: "right" for a panel on the left. */
  resizeEdge: "left" | "right";
  /** Stands in its place while it is hidden; without it, a button that shows it again. */
  renderCollapsed?(): ReactNode;
  onWidthChange(width: number): void;
  /** Absent for a panel that the user can't hide. */
  onHiddenChange?(hidden: boolean): void;
  className?: string;
  children: ReactNode;
}

/** A column at the side of a page, as wide as the user likes. */
export function ResizableWorkspacePanel(props: ResizableWorkspacePanelProps) {
  const { label, width, resizeEdge, onHiddenChange, renderCollapsed } = props;
  const { t } = useTranslation("desktop");

  if (props.hidden) {
    if (renderCollapsed) return renderCollapsed();
    const Glyph = resizeEdge === "right" ? PanelLeftOpen : PanelRightOpen;
    return (
      <DesktopIconButton
        className={styles.rail}
        title={t("panelShowLabel", { label })}
        onClick={() => onHiddenChange?.(false)}
      >
        <Glyph />
      </DesktopIconButton>
    );
  }
  return (
    <div className={joinClassNames(styles.panel, props.className)} style={{ width }}>
      {props.children}
      <PanelHandle
        label={t("panelResizeLabel", { label })}
        title={t(onHiddenChange ? "panelResizeCollapsibleTitle" : "panelResizeTitle", { label })}
        size={width}
        minSize={props.minWidth}
        maxSize={props.maxWidth}
        resizeEdge={resizeEdge}
        className={styles.handle}
        data-edge={resizeEdge}
        onSizeChange={props.onWidthChange}
        onHide={onHiddenChange && (() => onHiddenChange(true))}
      />
    </div>
  );
}
