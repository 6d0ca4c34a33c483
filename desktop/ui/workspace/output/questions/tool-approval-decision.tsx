/*
 * Shows what a tool approval asks: the question with a note, then the tool's name and the
 * arguments of the call. The arguments have no known shape, so they pass through a formatter
 * before the long text view gets them.
 */
import { i18n } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { LongText } from "../../../kit/long-text/index.ts";
import { Facts, Well } from "../../../kit/sheets/index.ts";
import { formatOutputJson } from "../../../model/output/index.ts";
import styles from "./questions.module.css";
import type { ToolApproval } from "./tool-approval.ts";

interface ToolApprovalDecisionProps {
  details: ToolApproval;
  description?: string;
  /**
   * The form around it names this id in aria-labelledby, so the question and its note are read as
   * part of the form's name.
   */
  descriptionId: string;
}

/** What would be called, and with what. */
export function ToolApprovalDecision(props: ToolApprovalDecisionProps) {
  const { details, description, descriptionId } = props;
  const { toolName, toolArguments } = details;
  const { t } = useTranslation();
  return (
    <>
      <div id={descriptionId}>
        <p>{t("allowToolCall")}</p>
        <p className={styles.note}>{description || t("toolApprovalDescription")}</p>
      </div>
      <Facts>
        <dt>{t("tool")}</dt>
        <dd>
          <code>{toolName}</code>
        </dd>
        <dt>{t("callArguments")}</dt>
        <dd>
          <Well className={styles.arguments}>
            <LongText text={formatToolApprovalArguments(toolArguments)} />
          </Well>
        </dd>
      </Facts>
    </>
  );
}

function formatToolApprovalArguments(value: unknown): string {
  // Null, 0 and "" are arguments too and go on to the next line.
  if (value === undefined) return i18n.t("noArgumentsProvided");
  // A string stays without the quotes that JSON would add.
  return typeof value === "string" ? value : formatOutputJson(value);
}
