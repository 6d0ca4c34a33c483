/*
 * Shows a picture in a dialog, with a toolbar and keys that zoom it. The zoom state is held here,
 * since the toolbar needs it for its readout and its disabled buttons, while the pane gets it as a
 * prop and reports changes back. Commands go the other way: buttons and keys call the handle given
 * to the pane as `zoomRef`. Without a usable source, the stage shows a loading or an error state
 * instead, and zooming is off.
 */
import { ImageOff, RotateCcw, X, ZoomIn, ZoomOut } from "lucide-react";
import { lazy, Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../controls/index.ts";
import { Dialog, DialogContent, DialogTitle } from "../overlays/index.ts";
import { EmptyState, LoadingState } from "../states/index.ts";
import styles from "./image-preview-dialog.module.css";
import { MIN_SCALE, WHOLE, type ZoomHandle } from "./zoom.ts";

/**
 * Loaded when a picture is first rendered; until then the Suspense fallback stands in the stage.
 */
const ZoomPane = lazy(() => import("./zoom-pane.tsx"));

interface ImagePreviewDialogProps {
  title: string;
  subtitle?: string;
  /** None as long as it is loading, or when it can't be had. */
  src?: string;
  alt?: string;
  loading?: boolean;
  /**
   * Shown when there is no usable source and nothing is loading. A blank text gives way to the
   * general message.
   */
  error?: string;
  onClose(): void;
}

/** Shows one picture as large as the window allows, and closer. */
export function ImagePreviewDialog(props: ImagePreviewDialogProps) {
  const { title, subtitle, src, alt = title, loading = false, error, onClose } = props;
  const { t } = useTranslation();
  const closeButton = useRef<HTMLButtonElement>(null);
  // Null until the pane has mounted, hence the optional calls: a command given before that does
  // nothing.
  const zoomHandle = useRef<ZoomHandle>(null);
  // The pane may report just a part of this, which is merged into the latest state, so that
  // reports in quick succession don't undo each other.
  const [zoom, setZoom] = useState(WHOLE);
  const { scale, maxScale } = zoom;
  // Holds the address that failed and not a mere flag, so another `src` is tried without any
  // reset.
  const [brokenSource, setBrokenSource] = useState<string>();
  // While loading, even a given `src` is held back.
  const source = loading || src === brokenSource ? undefined : src;

  // An effect event sees the current `source`, though the listener below is added just once.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // Without a picture there is no command, and the key keeps its usual effect.
    const command = source && KEYS[event.key];
    if (!command) return;
    event.preventDefault();
    zoomHandle.current?.[command]();
  });
  // At the window: at the last step a button can't be pressed any more, and loses the focus to nobody.
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener("keydown", (event) => onKeyDown(event), { signal });
    return () => listening.abort();
  }, []);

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
      >
        <div className={styles.head}>
          <DialogTitle className={styles.title} title={title}>
            {title}
          </DialogTitle>
          {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
          <div className={styles.controls} role="toolbar" aria-label={t("imageZoomControls")}>
            <DesktopIconButton
              title={t("imagePreviewZoomOut")}
              disabled={!source || scale <= MIN_SCALE}
              onClick={() => zoomHandle.current?.zoomOut()}
            >
              <ZoomOut />
            </DesktopIconButton>
            <ScaleReadout percent={Math.round(scale * 100)} />
            <DesktopIconButton
              title={t("imagePreviewZoomIn")}
              disabled={!source || scale >= maxScale}
              onClick={() => zoomHandle.current?.zoomIn()}
            >
              <ZoomIn />
            </DesktopIconButton>
            <DesktopIconButton
              title={t("imagePreviewResetZoom")}
              disabled={!source || scale === 1}
              onClick={() => zoomHandle.current?.reset()}
            >
              <RotateCcw />
            </DesktopIconButton>
          </div>
          <DesktopIconButton ref={closeButton} title={t("imagePreviewClose")} onClick={onClose}>
            <X />
          </DesktopIconButton>
        </div>
        <div className={styles.stage}>
          {source ? (
            <Suspense fallback={<LoadingState title={t("imagePreviewLoading")} />}>
              <ZoomPane
                key={source}
                source={source}
                alt={alt}
                zoomRef={zoomHandle}
                zoom={zoom}
                onZoom={(change) => setZoom((known) => ({ ...known, ...change }))}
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

/**
 * The equals sign is there because on many keyboards it shares its key with plus, which would
 * otherwise need Shift.
 */
const KEYS: Record<string, keyof ZoomHandle> = {
  "+": "zoomIn",
  "=": "zoomIn",
  "-": "zoomOut",
  "0": "reset",
};

/**
 * An `output` is a polite live region by default, so screen readers can announce a new scale. The
 * percentage comes in rounded: a scale of 1.254 reads as 125%.
 */
function ScaleReadout({ percent }: { percent: number }) {
  const { t } = useTranslation();
  return (
    <output className={styles.scale} aria-label={t("imageZoomScale", { percent })}>
      {percent}%
    </output>
  );
}
