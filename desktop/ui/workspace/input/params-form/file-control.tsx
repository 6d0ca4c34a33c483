/*
 * Shows the files of one parameter as chips and lets the user add or remove them. The caller keeps
 * the list as text: each render parses it, and a removal or an upload hands a newly serialized
 * list to onChange. Only the flag of a running upload is held here.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { Paperclip, X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import {
  formatFileSize,
  mergeFileReferences,
  parseFileParamReferences,
  serializeFileParamReferences,
} from "../../../model/params/index.ts";
import { Button, DesktopIconButton, useFieldAttributes } from "../../../kit/controls/index.ts";
import { Chip } from "../../../kit/states/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

/** Lets the user choose files. Answers none when they chose none; its caller shows a failure. */
export type UploadFiles = (param: WorkflowParamDefinition) => Promise<WorkflowFileReference[]>;

export function FileControl({
  param,
  value,
  disabled,
  onChange,
  onUploadFiles,
}: ControlProps & { onUploadFiles?: UploadFiles }) {
  const field = useFieldAttributes();
  const { t } = useTranslation("common");
  const [isUploading, setIsUploading] = useState(false);
  const files = parseFileParamReferences(value);
  const change = (next: WorkflowFileReference[]) => onChange(serializeFileParamReferences(next));

  async function upload(): Promise<void> {
    // Keeps the button disabled until the upload settles, so that no second one starts from it
    // meanwhile.
    setIsUploading(true);
    try {
      // Without onUploadFiles, or when nothing was chosen, the list is empty and the value stays
      // as it is. The finally block still frees the button.
      const added = (await onUploadFiles?.(param)) ?? [];
      if (added.length === 0) return;
      // Only an explicit false means a single file: the first new one then replaces what was
      // there. With A held and B and C added, that leaves B; if multiple is true or not set, B and
      // C are merged with A.
      change(param.multiple === false ? added.slice(0, 1) : mergeFileReferences(files, added));
    } finally {
      setIsUploading(false);
    }
  }

  return (
    <div className={styles.files}>
      {files.map((file) => (
        <Chip key={file.id}>
          {file.name}
          <small>{formatFileSize(file.size)}</small>
          <DesktopIconButton
            size="sm"
            className={styles.remove}
            title={t("attachmentRemoveName", { name: file.name })}
            disabled={disabled}
            onClick={() => change(files.filter((other) => other !== file))}
          >
            <X />
          </DesktopIconButton>
        </Chip>
      ))}
      <Button
        id={field.id}
        aria-describedby={field["aria-describedby"]}
        disabled={disabled || isUploading || !onUploadFiles}
        onClick={() => void upload()}
      >
        <Paperclip />
        {t("uploadFile")}
      </Button>
    </div>
  );
}
