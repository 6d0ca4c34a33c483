/*
 * Renders what a project row shows while its download runs or is paused: the buttons that steer it
 * and the progress below. Both parts work from props alone and keep no state, so a press only
 * reports an action through onAct, and the picture changes once a new project state or pending
 * action comes down.
 */
import { Pause, Play, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { BuiltinProjectState } from "../../../host/bridge/index.ts";
import { Button } from "../../kit/controls/index.ts";
import { ProgressBar } from "../../kit/states/index.ts";
import { formatBytes } from "../format-bytes.ts";
import type { RowActionProps } from "./builtin-project-row.tsx";
import styles from "./builtin-project-row.module.css";
import { builtinProjectDisplayName, clampProgress } from "./texts.ts";

export function DownloadActions({ project, nameId, action, onAct }: RowActionProps) {
  const { t } = useTranslation("desktop");
  const isPaused = project.status === "paused";
  // Pausing and resuming share one button, so either makes it busy. While one button waits for its
  // answer the other is disabled, and the busy one swaps its icon for the busy mark.
  const isChanging = action === "pause" || action === "resume";
  const isCancelling = action === "cancel";
  return (
    <>
      <Button
        size="sm"
        variant={isPaused ? "soft" : "default"}
        objectId={nameId}
        disabled={isCancelling}
        isBusy={isChanging}
        onClick={() => onAct(isPaused ? "resume" : "pause")}
      >
        {!isChanging && (isPaused ? <Play /> : <Pause />)}
        {t(isPaused ? "builtinResumeDownload" : "builtinPauseDownload")}
      </Button>
      <Button
        size="sm"
        variant="ghost"
        objectId={nameId}
        disabled={isChanging}
        isBusy={isCancelling}
        onClick={() => onAct("cancel")}
      >
        {!isCancelling && <X />}
        {t(isCancelling ? "builtinCancellingDownload" : "builtinCancelDownload")}
      </Button>
    </>
  );
}

export function DownloadProgress({ project }: { project: BuiltinProjectState }) {
  const { t } = useTranslation("desktop");
  const isPaused = project.status === "paused";
  // A whole number from 0 to 100, with a missing progress taken as 0, so the bar, its spoken label
  // and the text agree.
  const progress = clampProgress(project.progress);
  const transfer = t("builtinDownloadTransfer", {
    downloaded: formatBytes(project.downloadedBytes),
    total: formatBytes(project.totalBytes),
  });
  // A speed of 0 is treated like an unknown one and gets the pending text. While paused the speed
  // is left out altogether.
  const speed = project.bytesPerSecond
    ? t("builtinDownloadSpeed", { speed: formatBytes(project.bytesPerSecond) })
    : t("builtinDownloadSpeedPending");
  return (
    <div className={styles.more}>
      <ProgressBar
        aria-label={t("builtinDownloadProgressAria", {
          name: builtinProjectDisplayName(project),
          progress,
        })}
        value={progress}
        isPaused={isPaused}
      />
      <p>
        <strong>
          {t(isPaused ? "downloadPausedStatusProgress" : "downloadingStatusProgress", { progress })}
        </strong>
        <span>{isPaused ? transfer : `${transfer} · ${speed}`}</span>
      </p>
    </div>
  );
}
