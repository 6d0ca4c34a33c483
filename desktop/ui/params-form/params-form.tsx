/*
 * Renders a field for each parameter and keeps no values itself: they come in as props, and a
 * change goes back to the caller under the parameter's name. Parameters of the auxiliary panel are
 * folded away below the others. When issues appear, that part opens if it holds one of them, and
 * the focus moves to the first field concerned.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { readParamFormValue, type ParamFormValues } from "../params/index.ts";
import type { UploadFiles } from "./file-control.tsx";
import { ParamField } from "./param-field.tsx";
import type { ParamIssues } from "./param-issues.ts";
import styles from "./params-form.module.css";

export interface ParamsFormProps {
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
  issues?: ParamIssues;
  disabled?: boolean;
  onChange(name: string, value: string): void;
  onUploadFiles?: UploadFiles;
}

const FIELD_WITH_ISSUE = "[data-issue] :is(input, textarea, select, button)";

/** Shows the values that its caller holds, and tells every change. */
export function ParamsForm({ params, values, issues = {}, ...rest }: ParamsFormProps) {
  const { t } = useTranslation("common");
  const { disabled, onChange, onUploadFiles } = rest;
  const form = useRef<HTMLDivElement>(null);
  // The effect depends on this boolean and not on the issues themselves. Going from three issues
  // to two doesn't move the focus while the user is typing; going from none to some does.
  const hasIssues = Object.keys(issues).length > 0;

  // What is missing may stand outside the part of the form that the user sees.
  useEffect(() => {
    // The first match in document order. The folded part has been rendered open by now if an issue
    // lies in it, so a field in there can take the focus.
    const field = hasIssues && form.current?.querySelector<HTMLElement>(FIELD_WITH_ISSUE);
    if (field) field.focus();
  }, [hasIssues]);

  const renderField = (param: WorkflowParamDefinition) => (
    <ParamField
      key={param.name}
      param={param}
      value={readParamFormValue(values, param.name)}
      issue={issues[param.name]}
      disabled={disabled}
      onChange={(value) => onChange(param.name, value)}
      onUploadFiles={onUploadFiles}
    />
  );
  // Any other panel, or none, puts a parameter in the main part.
  const auxiliary = params.filter(({ panel }) => panel === "auxiliary");
  return (
    <div ref={form} className={styles.form}>
      {params.filter(({ panel }) => panel !== "auxiliary").map(renderField)}
      {auxiliary.length > 0 && (
        <details open={auxiliary.some(({ name }) => issues[name]) || undefined}>
          <summary className={styles.summary}>{t("advancedOptions")}</summary>
          <div className={styles.form}>{auxiliary.map(renderField)}</div>
        </details>
      )}
    </div>
  );
}
