import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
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

/** Shows the values that its caller holds, and tells every change. */
export function ParamsForm({ params, values, issues = {}, ...rest }: ParamsFormProps) {
  const { t } = useTranslation("common");
  const { disabled, onChange, onUploadFiles } = rest;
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
  const auxiliary = params.filter(({ panel }) => panel === "auxiliary");
  return (
    <div className={styles.form}>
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
