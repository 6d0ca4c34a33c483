/*
 * Shows the chosen parent folder, its error and a button that asks for another one. The path,
 * error and selecting state all belong to the `ParentDirectory` passed in; pressing the button
 * calls its `choose`, and the field is drawn again from what that changes.
 */
import { FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button, Field, useFieldAttributes } from "../../kit/controls/index.ts";
import styles from "./parent-directory-field.module.css";
import type { ParentDirectory } from "./parent-directory.ts";

interface ParentDirectoryFieldProps {
  label: string;
  note?: string;
  /** Of the button. */
  chooseLabel: string;
  selectingLabel: string;
  directory: ParentDirectory;
  /**
   * Disables the button; the path stays visible.
   */
  disabled?: boolean;
}

/** The folder in which a project gets its own, and the way to another one. */
export function ParentDirectoryField(props: ParentDirectoryFieldProps) {
  const { directory, disabled } = props;
  return (
    <Field label={props.label} note={props.note} issue={directory.error} isGroup>
      <div className={styles.location}>
        <ChosenPath path={directory.path} />
        <Button
          disabled={disabled}
          isBusy={directory.isSelecting}
          onClick={() => void directory.choose()}
        >
          {!directory.isSelecting && <FolderOpen />}
          {directory.isSelecting ? props.selectingLabel : props.chooseLabel}
        </Button>
      </div>
    </Field>
  );
}

/**
 * A component of its own, so that `useFieldAttributes` is called below `Field` and not in the
 * component that renders it.
 */
function ChosenPath({ path }: { path: string }) {
  const { t } = useTranslation("desktop");
  // An empty path means that no folder was chosen, so the translated default text stands in, in
  // the tooltip as well.
  const text = path || t("defaultProjectDirectory");
  return (
    <output {...useFieldAttributes()} className={styles.path} title={text}>
      {text}
    </output>
  );
}
