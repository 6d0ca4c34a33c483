import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CollapsibleSection } from "../sheets/index.ts";
import { DiagnosticText } from "./diagnostic-text.tsx";

interface CollapsibleTextProps {
  title: string;
  /** Without any, nothing is shown. */
  content: string;
  tone?: "default" | "error";
  /** Counts when it is first drawn, be it empty or not; from then on the user opens and closes it. */
  defaultOpen?: boolean;
}

/** A text under its title, such as what a process has printed. */
export function CollapsibleText(props: CollapsibleTextProps) {
  const { title, content, tone = "default", defaultOpen = false } = props;
  const { t } = useTranslation("common");
  const [isOpenAtFirst] = useState(defaultOpen);
  if (content === "") return undefined;
  return (
    <CollapsibleSection
      title={title}
      meta={t("charCount", { count: content.length })}
      defaultOpen={isOpenAtFirst}
    >
      {() => <DiagnosticText text={content} ariaLabel={title} hasFailed={tone === "error"} />}
    </CollapsibleSection>
  );
}
