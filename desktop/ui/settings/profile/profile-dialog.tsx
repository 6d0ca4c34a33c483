/*
 * Edits the signed-in account in a dialog. A picture is uploaded as soon as it's chosen and the
 * dialog stays open, whereas name and address are kept as a draft until they are saved, which
 * closes it. Both go through the account change functions, which answer with an error text or
 * undefined, and a single busy state keeps them from overlapping. The draft is compared with the
 * user from the props, so only real differences are sent.
 */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, Field, Input } from "../../kit/controls/index.ts";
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
import { isEmailAddress } from "../email-address.ts";
import { AvatarField } from "./avatar-field.tsx";
import {
  leaveAccountChange,
  saveDetails,
  uploadAvatar,
  type AccountDetails,
} from "./change-account.ts";

interface ProfileDialogProps {
  user: WorkflowAuthUser;
  onClose(): void;
}

/** Changes what the account is called, and its picture. */
export function ProfileDialog({ user, onClose }: ProfileDialogProps) {
  const { t } = useTranslation("desktop");
  const nameInput = useRef<HTMLInputElement>(null);
  // Tells which request is running, so that only its own control shows progress while the inputs
  // are disabled for both.
  const [busy, setBusy] = useState<false | "avatar" | "details">(false);
  const [avatarError, setAvatarError] = useState("");
  const [detailsError, setDetailsError] = useState("");
  const { displayName, email } = user;
  // The account as the draft last started from. Comparing it with the props shows when the account
  // has changed underneath.
  const [known, setKnown] = useState({ displayName, email });
  const [details, setDetails] = useState(known);
  // A field's issue is shown only after it has been left once, so nobody is corrected while typing
  // for the first time.
  const [left, setLeft] = useState({ displayName: false, email: false });

  // The account may be changed elsewhere: then what was typed here belongs to an earlier one.
  if (known.displayName !== displayName || known.email !== email) {
    // Setting state during rendering makes React render again at once, before the old draft is
    // shown. This call is what makes the condition false the next time; without it the rendering
    // would loop.
    setKnown({ displayName, email });
    setDetails({ displayName, email });
    setLeft({ displayName: false, email: false });
    setAvatarError("");
    setDetailsError("");
  }

  // Worked out anew on each render, so typing the old name back leaves nothing to save and
  // disables the button.
  const change = findChange(user, details);
  const isValid = details.displayName.trim() !== "" && isEmailAddress(details.email);
  const canSave = isValid && Object.keys(change).length > 0 && !busy;

  async function changeAvatar(image: File): Promise<void> {
    setBusy("avatar");
    setAvatarError("");
    // Success answers undefined, which becomes an empty error. A new picture changes neither name
    // nor address, so the reset above doesn't fire and the draft survives.
    setAvatarError((await uploadAvatar(image)) ?? "");
    setBusy(false);
  }

  async function save(): Promise<void> {
    // The form's submit handler leads here as well as the button, so the condition is checked
    // again.
    if (!canSave) return;
    setBusy("details");
    setDetailsError("");
    const failure = await saveDetails(change);
    setBusy(false);
    // Only undefined means success. On any failure the dialog stays open with the draft intact, so
    // it can be corrected and sent again.
    if (failure === undefined) onClose();
    else setDetailsError(failure);
  }

  // The props that both inputs share. Typing takes away the error of the last save, but leaves the
  // picture's error alone.
  const describeInput = (name: keyof AccountDetails) => ({
    value: details[name],
    disabled: busy !== false,
    onChange(event: React.ChangeEvent<HTMLInputElement>) {
      setDetails({ ...details, [name]: event.target.value });
      setDetailsError("");
    },
    onBlur: () => setLeft((fields) => ({ ...fields, [name]: true })),
  });

  // During a request, cancelling gives up the wait for the server and leaves the dialog open; a
  // second cancel, when idle, closes it.
  const cancel = busy ? leaveAccountChange : onClose;
  return (
    <Dialog onOpenChange={cancel} isBusy={busy !== false} canLeave>
      <DialogContent width="520px" initialFocusRef={nameInput} onSubmit={() => void save()}>
        <DialogHeader>
          <DialogTitle>{t("editAccountProfile")}</DialogTitle>
          <DialogDescription>{t("editAccountProfileDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <AvatarField
            user={user}
            isDisabled={busy !== false}
            isUploading={busy === "avatar"}
            error={avatarError}
            onChoose={(image) => void changeAvatar(image)}
          />
          <Field
            label={t("displayName")}
            issue={
              left.displayName && !details.displayName.trim() && t("profileDisplayNameRequired")
            }
          >
            <Input
              ref={nameInput}
              placeholder={t("displayNamePlaceholder")}
              autoComplete="name"
              {...describeInput("displayName")}
            />
          </Field>
          <Field
            label={t("email")}
            issue={left.email && !isEmailAddress(details.email) && t("profileEmailInvalid")}
          >
            <Input
              type="email"
              placeholder={t("emailPlaceholder")}
              autoComplete="email"
              spellCheck={false}
              {...describeInput("email")}
            />
          </Field>
          {detailsError && <Alert message={detailsError} />}
        </DialogBody>
        <DialogFooter>
          <Button onClick={cancel}>{t("cancel")}</Button>
          <Button variant="primary" type="submit" disabled={!canSave} isBusy={busy === "details"}>
            {t("saveChanges")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** What differs from the account as it is. Blanks around it don't count. */
function findChange(user: WorkflowAuthUser, details: AccountDetails): Partial<AccountDetails> {
  // Trimmed before comparing and sending: " Ann " against "Ann" is no change, while "ann" is one.
  // A comparison that yields false spreads to nothing, so unchanged fields are absent from the
  // result and the caller can count its keys.
  const email = details.email.trim();
  const displayName = details.displayName.trim();
  return {
    ...(email !== user.email && { email }),
    ...(displayName !== user.displayName && { displayName }),
  };
}
