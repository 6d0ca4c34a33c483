/*
 * Draws the controls for image and file parameters, whose value is a text of serialized
 * references. The add buttons only start an action from the files prop and don't call onChange
 * themselves. Removing an attachment does: the strip parses the value, leaves one id out and
 * serializes the rest. Both controls share the same button and strip, so a change to either shows
 * in both.
 */
import { ClipboardPaste, ImageUp, Paperclip } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button, Input, useFieldAttributes } from "../../../kit/controls/index.ts";
import {
  parseFileParamReferences,
  serializeFileParamReferences,
} from "../../../model/params/index.ts";
import { AttachmentStrip } from "../attachments/index.ts";
import { readParamPlaceholder } from "./param-control.ts";
import type { ControlProps } from "./param-field.tsx";
import type { FileActions } from "./use-file-actions.ts";
import styles from "./params-form.module.css";

type FileControlProps = ControlProps & { files: FileActions };

export function ImageControl({ value, disabled, files, onChange }: FileControlProps) {
  const { t } = useTranslation("common");
  const field = useFieldAttributes();
  // Counts what can be parsed from the value, just as the strip below does, so the number and the
  // attachments agree. Nothing is shown for 0.
  const count = parseFileParamReferences(value).length;
  return (
    <div className={styles.files}>
      <AddButton
        id={field.id}
        aria-describedby={field["aria-describedby"]}
        objectId={field["aria-labelledby"]}
        source={files.upload}
        disabled={disabled}
        icon={<ImageUp />}
        title={t("uploadImage")}
      />
      <AddButton
        source={files.clipboard}
        disabled={disabled}
        icon={<ClipboardPaste />}
        title={t("addClipboardImage")}
      />
      {count > 0 && <small>{t("imageCount", { count })}</small>}
      <Attachments value={value} disabled={disabled} files={files} onChange={onChange} thumbnail />
    </div>
  );
}

/** The references can be written by hand, too. */
export function FileControl({ param, value, disabled, files, onChange }: FileControlProps) {
  // The text goes to onChange as typed, without a check. The strip shows what
  // parseFileParamReferences makes of it in the same render.
  const { t } = useTranslation("common");
  return (
    <div className={styles.files}>
      <Input
        type="text"
        className={styles.text}
        value={value}
        disabled={disabled}
        placeholder={readParamPlaceholder(param)}
        onChange={(event) => onChange(event.target.value)}
      />
      <AddButton
        source={files.upload}
        disabled={disabled}
        icon={<Paperclip />}
        title={t("uploadFile")}
      >
        {t("upload")}
      </AddButton>
      <Attachments value={value} disabled={disabled} files={files} onChange={onChange} />
    </div>
  );
}

interface AddButtonProps {
  id?: string;
  "aria-describedby"?: string;
  /**
   * The field's aria-labelledby, handed to Button with the other attributes. Only the image upload
   * button passes it.
   */
  objectId?: string;
  /**
   * Uploading and the clipboard have the same shape: add starts the action, isBusy tells that it
   * runs. Where add is absent, the button stays disabled.
   */
  source: FileActions["upload"];
  disabled?: boolean;
  icon: ReactNode;
  /**
   * Also the accessible name, and the visible text where there are no children.
   */
  title: string;
  children?: ReactNode;
}

function AddButton({ source, disabled, icon, children, ...button }: AddButtonProps) {
  return (
    <Button
      {...button}
      // Else the label of the field would take the place of its name.
      aria-label={button.title}
      isBusy={source.isBusy}
      disabled={disabled || !source.add}
      onClick={source.add}
    >
      {icon}
      {children ?? button.title}
    </Button>
  );
}

interface AttachmentsProps extends Omit<FileControlProps, "param"> {
  thumbnail?: boolean;
}

/**
 * Without onRemove while disabled, so the strip has nothing to call for a removal. Otherwise files
 * are matched by id: every reference with the removed id goes, and the others keep their order.
 */
function Attachments({ value, disabled, files, thumbnail, onChange }: AttachmentsProps) {
  const attachments = parseFileParamReferences(value);
  return (
    <AttachmentStrip
      compact
      thumbnail={thumbnail}
      attachments={attachments}
      onRemove={
        disabled
          ? undefined
          : (id) =>
              onChange(serializeFileParamReferences(attachments.filter((file) => file.id !== id)))
      }
      onOpenAttachment={files.onOpenAttachment}
      onResolveAttachmentPreview={files.onResolveAttachmentPreview}
    />
  );
}
