import { ChevronDown, ChevronRight } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { LongText } from "../../../kit/long-text/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import styles from "./collapsible-text.module.css";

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
  const [isOpen, setIsOpen] = useState(defaultOpen);
  if (content === "") return undefined;
  return (
    <div>
      <button
        type="button"
        className={styles.title}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {isOpen ? <ChevronDown /> : <ChevronRight />}
        {title}
        <small>{t("charCount", { count: content.length })}</small>
      </button>
      {isOpen && (
        <Well data-tone={tone === "error" ? "danger" : undefined} className={styles.text}>
          <LongText text={content} />
        </Well>
      )}
    </div>
  );
}
