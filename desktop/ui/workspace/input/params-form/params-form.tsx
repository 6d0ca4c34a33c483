import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useEffect, useRef, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import {
  readParamFormValue,
  resolveParamDefinition,
  type ParamFormValues,
  type ParamResolverStates,
} from "../../../model/params/index.ts";
import type { UploadFiles } from "./file-control.tsx";
import { ParamField } from "./param-field.tsx";
import type { ParamIssues } from "./param-issues.ts";
import styles from "./params-form.module.css";

export interface ParamsFormProps {
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
  issues?: ParamIssues;
  /** What the project's resolver says of the parameters: which are shown, and what they offer. */
  states?: ParamResolverStates;
  disabled?: boolean;
  onChange(name: string, value: string): void;
  onUploadFiles?: UploadFiles;
}

const FIELD_WITH_ISSUE = "[data-invalid] :is(input, textarea, select, button)";

/** In a field of several lines Enter begins a new one. */
function submitOnCommandEnter({ key, metaKey, ctrlKey, target }: KeyboardEvent): void {
  if (key !== "Enter" || !(metaKey || ctrlKey)) return;
  if (target instanceof HTMLTextAreaElement) target.form?.requestSubmit();
}

/** Shows the values that its caller holds, and tells every change. */
export function ParamsForm(props: ParamsFormProps) {
  const { params, values, issues = {}, states = {}, disabled, onChange, onUploadFiles } = props;
  const { t } = useTranslation("common");
  const form = useRef<HTMLDivElement>(null);
  const hasIssues = Object.keys(issues).length > 0;

  // What is missing may stand outside the part of the form that the user sees.
  useEffect(() => {
    const field = hasIssues && form.current?.querySelector<HTMLElement>(FIELD_WITH_ISSUE);
    if (field) field.focus();
  }, [hasIssues]);

  const renderField = (param: WorkflowParamDefinition) => (
    <ParamField
      key={param.name}
      param={resolveParamDefinition(param, states[param.name])}
      value={readParamFormValue(values, param.name)}
      issue={issues[param.name]}
      disabled={disabled || states[param.name]?.disabled}
      onChange={(value) => onChange(param.name, value)}
      onUploadFiles={onUploadFiles}
    />
  );
  const visible = params.filter(({ name }) => states[name]?.visible !== false);
  const auxiliary = visible.filter(({ panel }) => panel === "auxiliary");
  return (
    <div ref={form} className={styles.form} onKeyDown={submitOnCommandEnter}>
      {visible.filter(({ panel }) => panel !== "auxiliary").map(renderField)}
      {auxiliary.length > 0 && (
        <details open={auxiliary.some(({ name }) => issues[name]) || undefined}>
          <summary className={styles.summary}>{t("advancedOptions")}</summary>
          <div className={styles.form}>{auxiliary.map(renderField)}</div>
        </details>
      )}
    </div>
  );
}
