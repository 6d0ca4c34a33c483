import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { RefObject } from "react";
import {
  openAttachment,
  resolveAttachmentPreview,
  wasStartedWithFiles,
} from "../../../store/index.ts";
import { ParamsForm } from "../params-form/index.ts";
import type { ParamsInput } from "./use-params-input.ts";

interface ParamsInputFormProps {
  input: ParamsInput;
  /** Those that have a field here; all of them unless some stand elsewhere. */
  params?: WorkflowParamDefinition[];
  disabled?: boolean;
  /** The advanced options open beside it. */
  advancedToggleRef: RefObject<HTMLButtonElement | null>;
  onSubmit(): void;
}

/** The fields of an input. Its `ParamsInputOptions` stand at the foot of the composer. */
export function ParamsInputForm(props: ParamsInputFormProps) {
  const { input, params = input.params, disabled, advancedToggleRef, onSubmit } = props;
  const { composer, resolver, issues } = input;
  return (
    <ParamsForm
      params={params}
      values={composer.formValues}
      states={resolver.states}
      issues={issues}
      disabled={disabled}
      onChange={input.changeParam}
      onSubmitRequest={onSubmit}
      auxiliaryPresentation="popover"
      auxiliaryOpen={composer.auxiliaryOpen}
      onAuxiliaryOpenChange={input.openAdvancedOptions}
      auxiliaryPopoverAnchorRef={advancedToggleRef}
      hideAuxiliaryToggle
      onFileUpload={input.uploadFiles}
      onAddClipboardImage={input.addClipboardImage}
      areFilesDone={(_param, value) => wasStartedWithFiles(value)}
      onOpenAttachment={openAttachment}
      onResolveAttachmentPreview={resolveAttachmentPreview}
    />
  );
}
