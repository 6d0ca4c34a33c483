import { MessageCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Step } from "../../kit/lists/index.ts";
import { formatSubmittedValue, formatUnknownValue } from "../../model/params/index.ts";
import type { LocalRunRecord } from "../../model/runs/index.ts";
import styles from "./run-output.module.css";

interface UserInputResolvedPanelProps {
  resolved: NonNullable<LocalRunRecord["resolvedUserInputs"]>[number];
}

/** A question that was answered, in one line. */
export function UserInputResolvedPanel({ resolved }: UserInputResolvedPanelProps) {
  const { t } = useTranslation("common");
  const { request, nodeName, values } = resolved;
  const answers = request?.params.length
    ? request.params.map((param) => formatSubmittedValue(param, values[param.name]))
    : Object.values(values).map(formatUnknownValue);
  return (
    <Step
      className={styles.step}
      icon={<MessageCircle />}
      title={request?.title || nodeName || t("userInput")}
      detail={answers.filter(Boolean).join(" · ")}
    />
  );
}
