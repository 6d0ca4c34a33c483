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
import { Button } from "../../../kit/widgets/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

/** Lets the user choose files. Answers none when they chose none; its caller shows a failure. */
export type UploadFiles = (param: WorkflowParamDefinition) => Promise<WorkflowFileReference[]>;

export function FileControl({
  id,
  param,
  value,
  disabled,
  onChange,
  onUploadFiles,
  ...aria
}: ControlProps & { onUploadFiles?: UploadFiles }) {
  const { t } = useTranslation("common");
  const [isUploading, setIsUploading] = useState(false);
  const files = parseFileParamReferences(value);
  const change = (next: WorkflowFileReference[]) => onChange(serializeFileParamReferences(next));

  async function upload(): Promise<void> {
    setIsUploading(true);
    try {
      const added = (await onUploadFiles?.(param)) ?? [];
      if (added.length === 0) return;
      change(param.multiple === false ? added.slice(0, 1) : mergeFileReferences(files, added));
    } finally {
      setIsUploading(false);
    }
  }

  return (
    <div className={styles.files}>
      {files.map((file) => (
        <span key={file.id} className={styles.file}>
          {file.name}
          <small>{formatFileSize(file.size)}</small>
          <Button
            variant="quiet"
            aria-label={t("attachmentRemoveName", { name: file.name })}
            disabled={disabled}
            onClick={() => change(files.filter((other) => other !== file))}
          >
            <X aria-hidden />
          </Button>
        </span>
      ))}
      <Button
        id={id}
        aria-describedby={aria["aria-describedby"]}
        disabled={disabled || isUploading || !onUploadFiles}
        onClick={() => void upload()}
      >
        <Paperclip aria-hidden />
        {t("uploadFile")}
      </Button>
    </div>
  );
}
