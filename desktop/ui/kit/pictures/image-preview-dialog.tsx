import { ImageOff, RotateCcw, X, ZoomIn, ZoomOut } from "lucide-react";
import { lazy, Suspense, useRef, useState, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../controls/index.ts";
import { Dialog, DialogContent, DialogTitle } from "../overlays/index.ts";
import { EmptyState, LoadingState } from "../states/index.ts";
import styles from "./image-preview-dialog.module.css";
import { MAX_SCALE, MIN_SCALE, type ZoomHandle } from "./zoom.ts";

const ZoomPane = lazy(() => import("./zoom-pane.tsx"));

interface ImagePreviewDialogProps {
  title: string;
  subtitle?: string;
  /** None as long as it is loading, or when it can't be had. */
  src?: string;
  alt?: string;
  loading?: boolean;
  error?: string;
  onClose(): void;
}

/** Shows one picture as large as the window allows, and closer. */
export function ImagePreviewDialog(props: ImagePreviewDialogProps) {
  const { title, subtitle, src, alt = title, loading = false, error, onClose } = props;
  const { t } = useTranslation();
  const closeButton = useRef<HTMLButtonElement>(null);
  const zoom = useRef<ZoomHandle>(null);
  const [scale, setScale] = useState(1);
  const [brokenSource, setBrokenSource] = useState<string>();
  const source = loading || src === brokenSource ? undefined : src;

  function onKeyDown(event: KeyboardEvent): void {
    const command = source && KEYS[event.key];
    if (!command) return;
    event.preventDefault();
    zoom.current?.[command]();
  }

  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent
        className={styles.dialog}
        width="860px"
        aria-label={t("attachmentPreview", { name: title })}
        aria-labelledby={undefined}
        aria-describedby={undefined}
        showCloseButton={false}
        initialFocusRef={closeButton}
        onKeyDown={onKeyDown}
      >
        <header className={styles.head}>
          <DialogTitle className={styles.title} title={title}>
            {title}
          </DialogTitle>
          {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
          <div className={styles.controls} role="toolbar" aria-label={t("imageZoomControls")}>
            <DesktopIconButton
              title={t("imagePreviewZoomOut")}
              disabled={!source || scale <= MIN_SCALE}
              onClick={() => zoom.current?.zoomOut()}
            >
              <ZoomOut />
            </DesktopIconButton>
            <ScaleReadout percent={Math.round(scale * 100)} />
            <DesktopIconButton
              title={t("imagePreviewZoomIn")}
              disabled={!source || scale >= MAX_SCALE}
              onClick={() => zoom.current?.zoomIn()}
            >
              <ZoomIn />
            </DesktopIconButton>
            <DesktopIconButton
              title={t("imagePreviewResetZoom")}
              disabled={!source || scale === 1}
              onClick={() => zoom.current?.reset()}
            >
              <RotateCcw />
            </DesktopIconButton>
          </div>
          <DesktopIconButton ref={closeButton} title={t("imagePreviewClose")} onClick={onClose}>
            <X />
          </DesktopIconButton>
        </header>
        <div className={styles.stage}>
          {source ? (
            <Suspense fallback={<LoadingState title={t("imagePreviewLoading")} />}>
              <ZoomPane
                key={source}
                source={source}
                alt={alt}
                zoomRef={zoom}
                onScaleChange={setScale}
                onBroken={() => setBrokenSource(source)}
              />
            </Suspense>
          ) : loading ? (
            <LoadingState title={t("imagePreviewLoading")} />
          ) : (
            <EmptyState
              icon={<ImageOff />}
              title={error?.trim() || t("imagePreviewUnavailable")}
              role="alert"
            />
          )}
        </div>
      </DialogContent>
    </Dialog>
  );
}

const KEYS: Record<string, keyof ZoomHandle> = {
  "+": "zoomIn",
  "=": "zoomIn",
  "-": "zoomOut",
  "0": "reset",
};

function ScaleReadout({ percent }: { percent: number }) {
  const { t } = useTranslation();
  return (
    <output className={styles.scale} aria-label={t("imageZoomScale", { percent })}>
      {percent}%
    </output>
  );
}
