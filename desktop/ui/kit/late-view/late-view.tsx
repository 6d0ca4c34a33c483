import { RotateCw, TriangleAlert } from "lucide-react";
import { Suspense, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../controls/index.ts";
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from "../overlays/index.ts";
import { EmptyState, LoadingState } from "../states/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./late-view.module.css";
import { ViewBoundary } from "./view-boundary.tsx";

interface LateViewProps {
  /** What the user calls it. */
  label: string;
  children: ReactNode;
}

/**
 * Holds a view that is loaded when it is first shown. A view that doesn't come, or that fails while it is
 * drawn, leaves the rest of the window as it is.
 */
export function LateView({ label, children }: LateViewProps) {
  return (
    <ViewBoundary fallback={<FailedView label={label} />}>
      <Suspense fallback={<LoadingView label={label} />}>{children}</Suspense>
    </ViewBoundary>
  );
}

interface LateDialogProps extends LateViewProps {
  onClose(): void;
}

/** The same for a dialog, of which nothing is seen until it is there. */
export function LateDialog({ label, onClose, children }: LateDialogProps) {
  const failure = (
    <Dialog onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{label}</DialogTitle>
        </DialogHeader>
        <DialogBody>
          <FailedView label={label} />
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
  return (
    <ViewBoundary fallback={failure}>
      <Suspense>{children}</Suspense>
    </ViewBoundary>
  );
}

function LoadingView({ label }: { label: string }) {
  const { t } = useTranslation("desktop");
  return (
    <LoadingState
      className={joinClassNames(styles.view, styles.loading)}
      title={t("loadingLabelFallback", { label })}
    />
  );
}

/** The application may have been updated since this page began: its files are gone then. */
function FailedView({ label }: { label: string }) {
  const { t } = useTranslation("desktop");
  return (
    <EmptyState
      role="alert"
      className={styles.view}
      icon={<TriangleAlert />}
      title={t("viewLoadFailedTitle", { label })}
      description={t("viewLoadFailedDescription")}
      actions={
        <Button onClick={() => location.reload()}>
          <RotateCw />
          {t("reloadWindow")}
        </Button>
      }
    />
  );
}
