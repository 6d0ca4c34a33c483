import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useLayoutEffect, useRef, useState } from "react";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import {
  addFilesToParam,
  readParamFormValue,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import type { AttachmentActions } from "../attachments/index.ts";

/** Answers the files for a parameter; none when the user chose none. It shows its own failures. */
type BringFiles = (param: WorkflowParamDefinition) => Promise<WorkflowFileReference[]>;

export interface FileCallbacks extends AttachmentActions {
  onFileUpload?: BringFiles;
  onAddClipboardImage?: BringFiles;
  /** The parameters for which something outside the form brings files at the moment. */
  fileUploadingParam?: string;
  clipboardImageParam?: string;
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

interface FormValues {
  values: ParamFormValues;
  onChange(name: string, value: string): void;
}

export function useFileActions(
  form: FormValues & FileCallbacks,
): (param: WorkflowParamDefinition) => FileActions {
  const { values, onChange, onOpenAttachment, onResolveAttachmentPreview } = form;
  /** The sources that are at work, by kind and parameter. */
  const [busySources, setBusySources] = useState<string[]>([]);
  const latest = useRef<FormValues>({ values, onChange });
  useLayoutEffect(() => {
    latest.current = { values, onChange };
  });

  /** Files arrive late. They join the value as it stands by then: others may have come before them. */
  function addToValue(param: WorkflowParamDefinition, added: WorkflowFileReference[]) {
    const { name } = param;
    const value = addFilesToParam(param, readParamFormValue(latest.current.values, name), added);
    // More files may arrive before the form is drawn again.
    latest.current.values = { ...latest.current.values, [name]: value };
    latest.current.onChange(name, value);
  }

  async function add(source: string, param: WorkflowParamDefinition, bring: BringFiles) {
    setBusySources((current) => [...current, source]);
    try {
      const added = await bring(param);
      if (added.length > 0) addToValue(param, added);
    } finally {
      setBusySources((current) => current.filter((other) => other !== source));
    }
  }

  return (param) => {
    const readSource = (kind: string, bring?: BringFiles, busyParam?: string): FileSource => {
      const source = `${kind} ${param.name}`;
      return {
        isBusy: busyParam === param.name || busySources.includes(source),
        add: bring && (() => void add(source, param, bring)),
      };
    };
    return {
      upload: readSource("upload", form.onFileUpload, form.fileUploadingParam),
      clipboard: readSource("clipboard", form.onAddClipboardImage, form.clipboardImageParam),
      onOpenAttachment,
      onResolveAttachmentPreview,
    };
  };
}
