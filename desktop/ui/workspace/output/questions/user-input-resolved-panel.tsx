/*
 * Shows an answered question as a collapsed row, with its title and a short run of the answers on
 * the line and the full answers inside. The answers are read once as pairs of name and text, and
 * both places draw on them. The question itself may be absent, so the title, the description and
 * the names each have to do without it.
 */
import { Check } from "lucide-react";
import { Fragment, memo } from "react";
import { useTranslation } from "react-i18next";
import { formatDateTimeText } from "../../../kit/dates/index.ts";
import { LongText } from "../../../kit/long-text/index.ts";
import { Facts } from "../../../kit/sheets/index.ts";
import { formatSubmittedValue, formatUnknownValue } from "../../../model/params/index.ts";
import type { UserInputResolved } from "../../../model/runs/index.ts";
import { CollapsedRow } from "../column/index.ts";
import styles from "./questions.module.css";
import { readQuestionDescription, readQuestionTitle } from "./tool-approval.ts";

/** More than a line holds; somebody may have answered with a whole document. */
const SUMMARY_LENGTH = 300;

interface UserInputResolvedPanelProps {
  resolved: UserInputResolved;
}

/** A question that was answered. */
export const UserInputResolvedPanel = memo(function UserInputResolvedPanel({
  resolved,
}: UserInputResolvedPanelProps) {
  const { t } = useTranslation();
  const { request, requestId, nodeName, submittedAt } = resolved;
  // The line takes the texts alone, drops empty ones, joins them and cuts the result at
  // SUMMARY_LENGTH; the opened row shows each text whole. Names serve as keys there, so they have
  // to differ.
  const answers = readAnswers(resolved);
  const description = request && readQuestionDescription(request);
  return (
    <CollapsedRow
      Icon={Check}
      title={(request && readQuestionTitle(request)) || nodeName || t("userInput")}
      meta={answers
        .map(([, text]) => text)
        .filter(Boolean)
        .join(" · ")
        .slice(0, SUMMARY_LENGTH)}
      status="success"
      ariaLabel={t("submittedUserInput")}
    >
      <div className={styles.answer}>
        {description && <p>{description}</p>}
        <Facts>
          {answers.map(([name, text]) => (
            <Fragment key={name}>
              <dt>{name}</dt>
              <dd>
                <LongText text={text} />
              </dd>
            </Fragment>
          ))}
        </Facts>
        <p className={styles.note}>
          {t("submittedAt", { time: formatDateTimeText(submittedAt) })} <code>{requestId}</code>
        </p>
      </div>
    </CollapsedRow>
  );
});

/** Names and texts, as far as the question is known in its words. */
function readAnswers({ request, values }: UserInputResolved): [name: string, text: string][] {
  // With parameters known, they set the names and the order, and a value that has no parameter is
  // left out: for drink alone, { drink: "tea", extra: 1 } gives one row. Without a request, or
  // with an empty list, each submitted value gets a row.
  return request?.params.length
    ? request.params.map((param) => [param.name, formatSubmittedValue(param, values[param.name])])
    : Object.entries(values).map(([name, value]) => [name, formatUnknownValue(value)]);
}
