/*
 * Shows the current scale between buttons that zoom, fit the graph to the canvas or go back to the
 * initial viewport. It keeps no state: each button calls the view it is given.
 */
import { Maximize2, RotateCcw, ZoomIn, ZoomOut } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import styles from "./graph-view.module.css";
import type { DiagramView } from "./use-viewport.ts";

/**
 * Added to the scale, not multiplied: from 100% one press leads to 112%.
 */
const STEP = 0.12;

export function DiagramViewControls({ view }: { view: DiagramView }) {
  const { t } = useTranslation("common");
  // The group role also keeps a press in here, even on the percentage, from starting a pan.
  return (
    <div role="group" aria-label={t("diagramViewControls")} className={styles.controls}>
      <DesktopIconButton size="sm" title={t("zoomOut")} onClick={() => view.zoomBy(-STEP)}>
        <ZoomOut />
      </DesktopIconButton>
      <output title={t("currentZoomScale")}>{Math.round(view.viewport.scale * 100)}%</output>
      <DesktopIconButton size="sm" title={t("zoomIn")} onClick={() => view.zoomBy(STEP)}>
        <ZoomIn />
      </DesktopIconButton>
      <DesktopIconButton size="sm" title={t("resetBestView")} onClick={view.fitView}>
        <Maximize2 />
      </DesktopIconButton>
      <DesktopIconButton size="sm" title={t("resetZoom")} onClick={view.reset}>
        <RotateCcw />
      </DesktopIconButton>
    </div>
  );
}
