/*
 * Shows a form for email and password and passes what was typed to the store, which does the
 * signing in. One busy flag locks the fields and the button while an attempt runs. A failure keeps
 * the dialog open with its message, and a success closes it and then tells the parent. The parent
 * owns whether the dialog is open, while the typed values are state of the component, so they
 * outlast a closing only as long as it stays mounted.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { KeyRound } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { Button, Field, Input, useToldError } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { completePasswordLogin, leaveSignIn, useDesktopStore } from "../../store/index.ts";
import { isEmailAddress } from "../email-address.ts";
import styles from "./login-dialog.module.css";
import { PasswordInput } from "./password-input.tsx";

interface LoginDialogProps {
  open: boolean;
  /**
   * Only ever called with false here: the dialog asks to be closed and never opens itself.
   */
  onOpenChange(open: boolean): void;
  /** Shown whenever the dialog opens. */
  initialError?: string;
  /**
   * Called after a successful sign-in, when the dialog has already asked to be closed.
   */
  onLoginSuccess?(): void;
}

/** Signs in to the server with a password. What was typed is still there when the dialog opens again. */
export function LoginDialog({
  open,
  onOpenChange,
  initialError = "",
  onLoginSuccess,
}: LoginDialogProps) {
  const { t } = useTranslation("desktop");
  // Trimmed here, so an address of nothing but spaces counts as no server, and the fields stay
  // disabled.
  const serverUrl = useDesktopStore((state) => state.connection.serverUrl.trim());
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState(initialError);
  const emailInput = useRef<HTMLInputElement>(null);
  const passwordInput = useRef<HTMLInputElement>(null);

  // Whatever opens or closes it, it begins with what it was given to say.
  const occasion = `${open} ${initialError}`;
  const [lastOccasion, setLastOccasion] = useState(occasion);
  // React allows setting state while rendering and renders again at once, so the old message is
  // never painted. The comparison keeps this from looping. When the dialog opens without an
  // initial error, the occasion goes from "false " to "true ", and the error of the last attempt
  // is gone, even one that came in after the dialog was closed.
  if (occasion !== lastOccasion) {
    setLastOccasion(occasion);
    setError(initialError);
  }

  const address = email.trim();
  // An empty field isn't called wrong, so a fresh dialog shows no complaint; canSubmit asks for an
  // address separately.
  const isEmailWrong = address !== "" && !isEmailAddress(address);
  const emailError = useToldError(isEmailWrong ? t("loginEmailInvalid") : undefined, email);
  const canType = serverUrl !== "" && !isBusy;
  const canSubmit = canType && address !== "" && !isEmailWrong && password !== "";

  async function submit(): Promise<void> {
    // The form can be submitted in other ways than by the button, with the Enter key for instance,
    // so the disabled button alone would not hold back an incomplete or second attempt.
    if (!canSubmit) return;
    setIsBusy(true);
    setError("");
    // A rejection is turned into the same shape as a refused login, so the one branch below
    // handles both and the busy flag is cleared in either case.
    const result = await completePasswordLogin({ serverUrl, email: address, password }).catch(
      (error: unknown) => ({ ok: false, message: translateOrvantaError(error) }) as const,
    );
    if (!result.ok) {
      // Renders before going on, because a field that is still disabled can't take the focus. With
      // ordinary batched updates the call after it would do nothing.
      flushSync(() => {
        setIsBusy(false);
        setError(result.message);
      });
      // It lost the focus while it was disabled.
      passwordInput.current?.focus();
      return;
    }
    setIsBusy(false);
    // Only a success clears the password. The email stays for the next time, and after a failure
    // both stay so that they can be corrected.
    setPassword("");
    onOpenChange(false);
    onLoginSuccess?.();
  }

  function close(): void {
    // While an attempt runs, the store hears that the user leaves it. Without an attempt there is
    // nothing to leave, and the dialog just closes.
    if (isBusy) leaveSignIn();
    onOpenChange(false);
  }

  return (
    <Dialog open={open} onOpenChange={close} isBusy={isBusy} canLeave>
      <DialogContent
        width="440px"
        showCloseButton={false}
        initialFocusRef={emailInput}
        onSubmit={() => void submit()}
      >
        <DialogHeader>
          <DialogTitle>{t("loginDialogTitle")}</DialogTitle>
          <DialogDescription>
            {t(serverUrl ? "loginDesktopCredentialHint" : "loginServerNotBound")}
          </DialogDescription>
        </DialogHeader>
        <DialogBody>
          <section className={styles.section}>
            <header className={styles.heading}>
              <KeyRound />
              <h3>{t("loginPasswordHeading")}</h3>
              <p>{t("loginPasswordDescription")}</p>
            </header>
            <Field label={t("loginEmailLabel")} issue={emailError}>
              <Input
                ref={emailInput}
                type="email"
                autoComplete="username"
                spellCheck={false}
                placeholder="name@example.com"
                value={email}
                disabled={!canType}
                onChange={(event) => {
                  // The raw text is kept, and only the derived address is trimmed. A message about
                  // the last attempt no longer fits once a field changes, so typing in either
                  // field removes it.
                  setEmail(event.target.value);
                  setError("");
                }}
              />
            </Field>
            <Field label={t("loginPasswordLabel")}>
              <PasswordInput
                ref={passwordInput}
                autoComplete="current-password"
                placeholder={t("loginPasswordPlaceholder")}
                value={password}
                disabled={!canType}
                onChange={(event) => {
                  setPassword(event.target.value);
                  setError("");
                }}
              />
            </Field>
            {!serverUrl && <p className={styles.note}>{t("loginBindServerFirst")}</p>}
            {error && <Alert message={error} />}
          </section>
        </DialogBody>
        <DialogFooter>
          <Button onClick={close}>{t("cancel")}</Button>
          <Button variant="primary" type="submit" disabled={!canSubmit} isBusy={isBusy}>
            {t(isBusy ? "loginSubmitting" : "loginSubmit")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
