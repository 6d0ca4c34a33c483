/*
 * Draws a labelled box for a single text parameter and leaves the value to its caller: edits go
 * out through onChange, and Enter may go out through onSubmit. Which Enter counts depends on the
 * parameter's control.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useId, type KeyboardEvent, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { isEnter } from "../../../kit/focus/index.ts";
import { ComposerText } from "../../../kit/sheets/index.ts";
import styles from "./composer.module.css";

interface PromptFieldProps {
  param: WorkflowParamDefinition;
  value: string;
  textareaRef: RefObject<HTMLTextAreaElement | null>;
  onChange(text: string): void;
  onSubmit(): void;
}

/** The one text that a project asks for. */
export function PromptField(props: PromptFieldProps) {
  const { param, value, textareaRef, onChange, onSubmit } = props;
  const { name, label, description, required, control } = param;
  const { t } = useTranslation("common");
  // Ties the label to its box without a fixed id, which would clash if two fields stood on one
  // page.
  const id = useId();

  /** Where several lines are expected, Enter begins a new one. */
  function submitOnEnter(event: KeyboardEvent): void {
    const hasCommand = event.metaKey || event.ctrlKey;
    // With the control "textarea", Enter needs Cmd or Ctrl to submit; with another control, Enter
    // alone is enough.
    if (!isEnter(event) || event.altKey || (control === "textarea" && !hasCommand)) return;
    event.preventDefault();
    onSubmit();
  }

  return (
    <>
      <label htmlFor={id} className={styles.label}>
        {label || name}
        {required === true && " *"}
      </label>
      <ComposerText
        id={id}
        ref={textareaRef}
        placeholder={description?.trim() || t("enterTaskContent")}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={submitOnEnter}
      />
    </>
  );
}
