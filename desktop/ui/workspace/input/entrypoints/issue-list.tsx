/*
 * Lists the issues of the given parameters as an alert, or draws nothing when there are none. An
 * issue whose name is not among params is left out.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useTranslation } from "react-i18next";
import type { ParamIssues } from "../params-form/index.ts";
import styles from "./entrypoints.module.css";

interface IssueListProps {
  params: WorkflowParamDefinition[];
  issues: ParamIssues;
}

/** What keeps a run from starting, where no field stands beside it. */
export function IssueList({ params, issues }: IssueListProps) {
  const { t } = useTranslation("common");
  // The order is that of params: with params a, b, c and issues for c and a, the list reads a, c.
  const wrong = params.filter(({ name }) => issues.texts.has(name));
  if (wrong.length === 0) return undefined;
  // A label of nothing but blanks gives way to the name.
  return (
    <ul role="alert" className={styles.issues}>
      {wrong.map(({ name, label }) => (
        <li key={name}>
          {t("validationIssueFormat", {
            label: label?.trim() || name,
            error: issues.texts.get(name),
          })}
        </li>
      ))}
    </ul>
  );
}
