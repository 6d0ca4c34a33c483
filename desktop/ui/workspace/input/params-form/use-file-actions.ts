import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useLayoutEffect, useRef, useState } from "react";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import { addFilesToParam } from "../../../model/params/index.ts";
import type { AttachmentActions } from "../attachments/index.ts";
import type { ParamIssues } from "./param-issues.ts";

/** Answers the files for a parameter; none when the user chose none. It shows its own failures, and answers nothing. */
type BringFiles = (param: WorkflowParamDefinition) => Promise<WorkflowFileReference[] | undefined>;

/** Changes the value of a parameter as it stands by then, also when the form is gone. */
export type ChangeParam = (name: string, change: (value: string) => string) => void;

export interface FileCallbacks extends AttachmentActions {
  onFileUpload?: BringFiles;
  onAddClipboardImage?: BringFiles;
  /** Whether the files of this value are done with, so that the next ones take their place. */
  areFilesDone?(param: WorkflowParamDefinition, value: string): boolean;
}

/** Where files come from. */
interface FileSource {
  isBusy: boolean;
  /** Absent where there is no such source. */
  add?(): void;
}

/** What can be done for a file parameter. */
export interface FileActions extends AttachmentActions {
  upload: FileSource;
  clipboard: FileSource;
}

export function useFileActions(
  form: FileCallbacks & { issues?: ParamIssues; onChange: ChangeParam },
): (param: WorkflowParamDefinition) => FileActions {
  const { issues, onOpenAttachment, onResolveAttachmentPreview } = form;
  /** The sources that are at work, by kind and parameter. */
  const [busySources, setBusySources] = useState<string[]>([]);
  // Files arrive late. By then the form may have been drawn again.
  const latestForm = useRef(form);
  useLayoutEffect(() => {
    latestForm.current = form;
  });

  /** Answers whether the user has what they have chosen. */
  async function add(
    source: string,
    param: WorkflowParamDefinition,
    bring: BringFiles,
  ): Promise<boolean> {
    setBusySources((current) => [...current, source]);
    try {
      const added = await bring(param);
      if (!added) return false;
      if (added.length > 0) {
        const { onChange, areFilesDone } = latestForm.current;
        onChange(param.name, (value) =>
          addFilesToParam(param, value, added, areFilesDone?.(param, value)),
        );
      }
      return true;
    } finally {
      setBusySources((current) => current.filter((other) => other !== source));
    }
  }

  return (param) => {
    const readSource = (kind: string, bring?: BringFiles): FileSource => {
      const source = `${kind} ${param.name}`;
      return {
        isBusy: busySources.includes(source),
        add:
          bring &&
          (() => {
            const arrival = add(source, param, bring);
            issues?.noteFiles(arrival);
          }),
      };
    };
    return {
      upload: readSource("upload", form.onFileUpload),
      clipboard: readSource("clipboard", form.onAddClipboardImage),
      onOpenAttachment,
      onResolveAttachmentPreview,
    };
  };
}
