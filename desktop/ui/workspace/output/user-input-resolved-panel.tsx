/*
 * Sums up an answered request as a step, with the question as its title and the answers joined
 * behind it. The title falls back to the name of the node, then to a general word.
 */
import { MessageCircle, ShieldCheck } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Step } from "../../kit/lists/index.ts";
import { formatSubmittedValue, formatUnknownValue } from "../../model/params/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import styles from "./run-output.module.css";
import { isToolApproval, readToolLabel } from "./tool-approval.ts";

interface UserInputResolvedPanelProps {
  resolved: NonNullable<LocalRunRecord["resolvedUserInputs"]>[number];
}

/** A question that was answered, in one line. */
export function UserInputResolvedPanel({ resolved }: UserInputResolvedPanelProps) {
  const { t } = useTranslation("common");
  const { request, nodeName, values } = resolved;
  // With parameters, the answers follow their order and are formatted by their kind. Without them,
  // as for an approval answered with just `{ approved: true }`, the bare values are taken. Empty
  // texts are dropped before joining.
  const answers = request?.params.length
    ? request.params.map((param) => formatSubmittedValue(param, values[param.name]))
    : Object.values(values).map(formatUnknownValue);
  return (
    <Step
      className={styles.step}
      icon={isToolApproval(request) ? <ShieldCheck /> : <MessageCircle />}
      title={(request && readToolLabel(request)) || nodeName || t("userInput")}
      detail={answers.filter(Boolean).join(" · ")}
    />
  );
}
