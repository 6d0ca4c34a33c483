/*
 * Leads through publishing in one dialog with two faces. Without progress for this project it
 * shows the `ReleaseForm`; once the store holds some, it shows the `ProgressReport` with a button
 * to stop or, at the end, to close. The store owns the progress, so the dialog goes back to the
 * form only when that is reset, which `close` and `signIn` both do. The login itself is left to
 * the caller.
 */
import { Ban, CircleCheck, CircleX, CloudUpload, Square } from "lucide-react";
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import type { Tone } from "../../kit/theme/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { getProjectDisplayName, type ProjectSummary } from "../../model/projects/index.ts";
import { formatPublishProgressText, type PublishPhase } from "../../model/publishing/index.ts";
import { cancelPublish, resetPublishProgress, useDesktopStore } from "../../store/index.ts";
import { ProgressReport } from "./progress-report.tsx";
import { ReleaseForm } from "./release-form.tsx";
import { VersionSummary } from "./version-summary.tsx";

export interface PublishDialogProps {
  project: ProjectSummary;
  onClose(): void;
  onRequestLogin(): void;
}

/**
 * Only phases that end a publishing are listed. For the others the lookup gives undefined, and the
 * dialog keeps the cloud icon and no tone.
 */
const ENDS: Partial<Record<PublishPhase, { icon: ReactNode; tone?: Tone }>> = {
  prepared: { icon: <CircleCheck />, tone: "success" },
  success: { icon: <CircleCheck />, tone: "success" },
  failed: { icon: <CircleX />, tone: "danger" },
  cancelled: { icon: <Ban />, tone: "warning" },
};

/** Asks what the next version will be like, and then shows how it comes about. It is open while mounted. */
export function PublishDialog({ project, onClose, onRequestLogin }: PublishDialogProps) {
  const { t, i18n } = useTranslation("desktop");
  // Shared by two children: the form receives it for its text field, and the dialog content puts
  // the first focus there.
  const releaseLog = useRef<HTMLTextAreaElement>(null);
  const [isStopping, setIsStopping] = useState(false);
  const isLoading = useDesktopStore((state) => state.loading);
  // A preparation that goes on for another project is none of this one's business.
  const progress = useDesktopStore(({ publishProgress }) =>
    publishProgress?.workflowId === project.id ? publishProgress : null,
  );
  const isSignedIn = useDesktopStore(({ connection }) => isAuthenticatedConnection(connection));
  // `canCancel` stands for "still under way" here: it decides between the button to stop and those
  // to close or log in. Without progress it is false.
  const isActive = progress?.canCancel ?? false;
  // Loading elsewhere in the store makes the dialog busy too, though it does not bring up the
  // button to stop.
  const isBusy = isLoading || isActive;
  // Without progress, `null ?? {}` makes the defaults apply, just as for a phase that is not in
  // `ENDS`.
  const { icon = <CloudUpload />, tone } = (progress && ENDS[progress.phase]) ?? {};

  async function stop(): Promise<void> {
    setIsStopping(true);
    // `finally` frees the button even if the cancelling fails, so that it can be tried again.
    await cancelPublish().finally(() => setIsStopping(false));
  }

  function close(): void {
    // Progress left in the store would greet the user with the old result at the next opening.
    // `progress` is null if it belongs to another project, so that one is not wiped here.
    if (progress) resetPublishProgress();
    onClose();
  }

  /** The server may refuse the key at any time. Afterwards the user goes on here. */
  function signIn(): void {
    // Clearing the result first brings the form back, so the user does not return from the login
    // to a failure that is over.
    if (progress) resetPublishProgress();
    onRequestLogin();
  }
  // False when signed in, which renders nothing. The same button is used by the form and, after
  // the end, beside the one to close.
  const signInButton = !isSignedIn && (
    <Button variant="primary" onClick={signIn}>
      {t("login")}
    </Button>
  );

  // Each request of the dialog to open or close ends in `close`, which is enough as it is open
  // while mounted. The form's key is the project type, so a change of type starts it afresh with
  // new fields.
  return (
    <Dialog isBusy={isBusy} onOpenChange={close}>
      <DialogContent width="540px" showCloseButton={false} initialFocusRef={releaseLog}>
        <DialogHeader icon={icon} data-tone={tone}>
          <DialogTitle>
            {progress ? formatPublishProgressText(progress.title) : t("publishNewVersion")}
          </DialogTitle>
          <DialogDescription>{getProjectDisplayName(project, i18n.language)}</DialogDescription>
        </DialogHeader>
        <VersionSummary progress={progress} />
        {progress ? (
          <>
            <ProgressReport progress={progress} tone={tone} />
            <DialogFooter>
              {isActive ? (
                <Button key="stop" isBusy={isStopping} onClick={() => void stop()}>
                  {!isStopping && <Square />}
                  {t(readStopLabel(progress.phase, isStopping))}
                </Button>
              ) : (
                <>
                  <Button
                    key="close"
                    variant={isSignedIn ? "primary" : "default"}
                    autoFocus
                    disabled={isBusy}
                    onClick={close}
                  >
                    {t(progress.phase === "success" ? "done" : "close")}
                  </Button>
                  {signInButton}
                </>
              )}
            </DialogFooter>
          </>
        ) : (
          <ReleaseForm
            key={project.projectType}
            project={project}
            releaseLogRef={releaseLog}
            signInButton={signInButton}
            onCancel={close}
          />
        )}
      </DialogContent>
    </Dialog>
  );
}

/** What the server has begun goes on without the window. */
function readStopLabel(phase: PublishPhase, isStopping: boolean) {
  // Comes before the phase, as the phase can still change while the cancelling is under way. The
  // values returned are translation keys, not texts.
  if (isStopping) return "stopping";
  // In these two phases the user can only stop waiting; in the others the upload itself is what
  // stops.
  return phase === "preparing" || phase === "publishing" ? "stopWaiting" : "stopUploading";
}
