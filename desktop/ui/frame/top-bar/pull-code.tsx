/*
 * Offers to replace the local files with a version from the server, and owns the dialog in which
 * that version is picked. A click opens the dialog and starts reading the server's side. Choosing
 * a target then runs through flushing the editor, making sure everything is saved, and the pull
 * itself.
 */
import { CloudDownload } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  ensureSavedBeforeAction,
  leaveServerWait,
  pullServerVersionToLocal,
  readServerSide,
  useDesktopStore,
} from "../../store/index.ts";
import { PullCodeDialog, usePullTargets } from "../../workspace/pull-code/index.ts";
import { flushEditorToStore, openLoginDialog } from "../navigation/index.ts";
import { ActionButton } from "./action-button.tsx";
import { useIsWorkspaceBusy, useRunningAction } from "./workspace-access.ts";

/** For an editable project on this machine; offered while the server can be reached and has something. */
export function PullCode() {
  const { t } = useTranslation("desktop");
  const [isOpen, setIsOpen] = useState(false);
  const isBusy = useIsWorkspaceBusy();
  // Tells a pull from other work: any work sets the dialog to loading, but only a pull has a wait
  // to leave when the dialog is closed.
  const isPulling = useRunningAction() === "pull-code";
  const projectId = useDesktopStore((state) => state.selectedWorkflow);
  const name = useDesktopStore((state) => state.selectedWorkflowName) || projectId;
  const targets = usePullTargets();

  async function pull(target: string): Promise<boolean> {
    // The editor's text has to reach the store before the save check, which would otherwise judge
    // an older state. If that check answers false, nothing is pulled and the dialog gets false.
    flushEditorToStore();
    if (!(await ensureSavedBeforeAction(t("pullCodeAction")))) return false;
    return pullServerVersionToLocal({ projectId, target });
  }

  // The dialog tells why a pull has failed, also where the server is gone.
  if (targets.length === 0 && !isOpen) return undefined;
  return (
    <>
      <ActionButton
        icon={<CloudDownload />}
        text={t("pullCode")}
        running={{ action: "pull-code", text: t("pullingCode") }}
        title={t("pullCodeTitle")}
        onClick={() => {
          setIsOpen(true);
          void readServerSide(projectId);
        }}
      />
      <PullCodeDialog
        open={isOpen}
        workflowName={name}
        options={targets}
        loading={isBusy}
        onClose={() => {
          if (isPulling) leaveServerWait();
          setIsOpen(false);
        }}
        onPull={pull}
        onRequestLogin={openLoginDialog}
      />
    </>
  );
}
