import { ChevronRight } from "lucide-react";
import { memo, useState } from "react";
import { chainWheel } from "../scroll/index.ts";
import styles from "./details-block.module.css";
import { MarkdownText } from "./markdown-text.tsx";
import { resolveDetailsSummaryIcon } from "./summary-icons.ts";

interface DetailsBlockProps {
  summary: string;
  content: string;
}

/** What a text keeps for those who want to know. Its content is drawn only while it is open. */
export const DetailsBlock = memo(function DetailsBlock({ summary, content }: DetailsBlockProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { Icon, title } = resolveDetailsSummaryIcon(undefined, summary);
  return (
    <details className={styles.details} onToggle={(event) => setIsOpen(event.currentTarget.open)}>
      <summary className={styles.summary}>
        <ChevronRight className={styles.chevron} />
        {Icon && <Icon />}
        <div className={styles.title}>
          <MarkdownText content={title} />
        </div>
      </summary>
      {isOpen && (
        <div ref={chainWheel} className={styles.body}>
          <MarkdownText content={content} />
        </div>
      )}
    </details>
  );
});
