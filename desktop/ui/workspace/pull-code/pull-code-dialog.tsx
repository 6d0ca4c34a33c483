/*
 * Lets the user search the server's versions, choose one and overwrite the local files with it.
 * The choice is kept as a plain `value` and looked up in `options` on each render; `submit` then
 * asks for confirmation, calls `onPull`, and either closes or shows the failure inside the dialog.
 * While nobody is signed in, a login button stands where the overwrite button would be.
 */
import { Check, Download } from "lucide-react";
import { useRef, useState, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { Button, SearchField } from "../../kit/controls/index.ts";
import { isComposing } from "../../kit/focus/index.ts";
import { Dialog, DialogContent, DialogFooter } from "../../kit/overlays/index.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { dismissError, useDesktopStore } from "../../store/index.ts";
import styles from "./pull-code-dialog.module.css";
import { filterPullTargets, type PullTarget } from "./pull-targets.ts";

interface PullCodeDialogProps {
  open: boolean;
  workflowName: string;
  options: PullTarget[];
  loading: boolean;
  /** Also ends the wait for the server. */
  onClose(): void;
  /** Answers whether the local files were replaced. */
  onPull(version: string): Promise<boolean>;
  onRequestLogin(): void;
}

/** Asks which version takes the place of the local files, and once more whether it may. */
export function PullCodeDialog(props: PullCodeDialogProps) {
  const { open, workflowName, options, loading, onClose, onPull, onRequestLogin } = props;
  const isSignedIn = useDesktopStore(({ connection }) => isAuthenticatedConnection(connection));
  const { t } = useTranslation("desktop");
  const { t: tc } = useTranslation("common");
  const [searchText, setSearchText] = useState("");
  const [chosenTarget, setChosenTarget] = useState<string>();
  const [failure, setFailure] = useState("");
  const searchField = useRef<HTMLInputElement>(null);
  // The search narrows only what is listed. The target below comes from all options, so a chosen
  // version stays the target even while the search hides it.
  const matches = filterPullTargets(options, searchText);
  // What was chosen may belong to the project that was open before.
  const target = options.find(({ value }) => value === chosenTarget) ?? options[0];

  // Enter in the search field only marks the first match; nothing is pulled until the overwrite
  // button is pressed. An Enter that ends the composition of a character belongs to the input
  // method and must not choose anything. Without a match, the choice stays as it was.
  function chooseFirst(event: KeyboardEvent): void {
    if (event.key !== "Enter" || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    if (matches[0]) setChosenTarget(matches[0].value);
  }

  // The files are touched only after a confirmed question, which names the target by its label.
  // The old failure is cleared after that answer, so a cancelled question leaves the message of
  // the last attempt in place.
  async function submit(): Promise<void> {
    if (!target) return;
    const isConfirmed = await requestDesktopConfirm({
      tone: "danger",
      title: t("overwriteLocalProjectTitle"),
      description: t("overwriteLocalProjectDescription", {
        workflowName,
        serverVersion: target.label,
      }),
      details: [t("overwriteSourceReplaced"), t("overwriteSourceBackup")],
      confirmLabel: t("confirmOverwrite"),
      cancelLabel: tc("cancel"),
    });
    if (!isConfirmed) return;
    setFailure("");
    dismissError();
    // For the option "latest", `version` holds the number itself, say 1.4.0, and that goes to
    // `onPull` instead of the word. Only an answer of true closes the dialog.
    if (await onPull(target.version)) return close();
    // It would be told behind the dialog.
    const { output } = useDesktopStore.getState();
    // The message moves into the dialog's own state, so it outlives the dismissal of the store's
    // error on the next line. If the pull ended with false but left no error in the store, the
    // dialog stays open without an alert.
    if (output.type === "error") setFailure(output.errMessage);
    dismissError();
  }

  // Serves the cancel button, the dialog's own wish to close, and a pull that went well. It clears
  // the failure so that the next opening doesn't begin with an old message.
  function close(): void {
    setFailure("");
    onClose();
  }

  return (
    <Dialog open={open} onOpenChange={close} isBusy={loading} canLeave>
      <DialogContent
        width="420px"
        showCloseButton={false}
        initialFocusRef={searchField}
        aria-label={t("pullCodeTitle")}
        className={styles.dialog}
      >
        <SearchField
          ref={searchField}
          className={styles.search}
          aria-label={t("searchServerVersionPlaceholder")}
          placeholder={t("searchServerVersionPlaceholder")}
          value={searchText}
          onChange={(event) => setSearchText(event.target.value)}
          onKeyDown={chooseFirst}
        />
        <div className={styles.list}>
          {matches.map(({ value, label, detail }) => (
            <button
              key={value}
              type="button"
              aria-pressed={value === target?.value}
              disabled={loading}
              className={styles.target}
              onClick={() => setChosenTarget(value)}
            >
              <Check />
              <span>
                <span className={styles.version}>{label}</span>
                <small>{detail}</small>
              </span>
            </button>
          ))}
          {matches.length === 0 && <p className={styles.nothing}>{t("noMatchingServerVersion")}</p>}
        </div>
        <DialogFooter>
          {failure && <Alert message={failure} />}
          <Button onClick={close}>{tc("cancel")}</Button>
          {isSignedIn ? (
            <Button
              variant="primary"
              isBusy={loading}
              disabled={!target}
              onClick={() => void submit()}
            >
              <Download />
              {t("overwriteLocal")}
            </Button>
          ) : (
            <Button variant="primary" onClick={onRequestLogin}>
              {t("login")}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
