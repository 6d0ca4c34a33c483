import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useLayoutEffect, useRef, useState } from "react";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import { addFilesToParam } from "../../../model/params/index.ts";
import type { AttachmentActions } from "../attachments/index.ts";

/** Answers the files for a parameter; none when the user chose none. It shows its own failures. */
type BringFiles = (param: WorkflowParamDefinition) => Promise<WorkflowFileReference[]>;

/** Changes the value of a parameter as it stands by then, also when the form is gone. */
export type ChangeParam = (name: string, change: (value: string) => string) => void;

export interface FileCallbacks extends AttachmentActions {
  onFileUpload?: BringFiles;
  onAddClipboardImage?: BringFiles;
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
  form: FileCallbacks & { onChange: ChangeParam },
): (param: WorkflowParamDefinition) => FileActions {
  const { onChange, onOpenAttachment, onResolveAttachmentPreview } = form;
  /** The sources that are at work, by kind and parameter. */
  const [busySources, setBusySources] = useState<string[]>([]);
  // Files arrive late. By then the form may have been drawn again.
  const latestChange = useRef(onChange);
  useLayoutEffect(() => {
    latestChange.current = onChange;
  });

  async function add(source: string, param: WorkflowParamDefinition, bring: BringFiles) {
    setBusySources((current) => [...current, source]);
    try {
      const added = await bring(param);
      if (added.length === 0) return;
      latestChange.current(param.name, (value) => addFilesToParam(param, value, added));
    } finally {
      setBusySources((current) => current.filter((other) => other !== source));
    }
  }

  return (param) => {
    const readSource = (kind: string, bring?: BringFiles): FileSource => {
      const source = `${kind} ${param.name}`;
      return {
        isBusy: busySources.includes(source),
        add: bring && (() => void add(source, param, bring)),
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
