import { translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { readOrvantaI18nTextDescriptors } from "@orvanta/shared/i18n/page";
import { memo } from "react";
import { formatRuntimeOutputText, type WorkflowOutputItem } from "../output/index.ts";
import styles from "./run-output.module.css";

/** Draws only what has changed: a list that streams is a new one in every frame, its items are not. */
export const OutputItems = memo(function OutputItems({ items }: { items: WorkflowOutputItem[] }) {
  return items.map((item) => <OutputItem key={item.id} item={item} />);
});

const OutputItem = memo(function OutputItem({ item }: { item: WorkflowOutputItem }) {
  const translated = readOrvantaI18nTextDescriptors(item);
  const title = translateOrvantaI18nDescriptor(translated?.title, item.title);
  const text = translateOrvantaI18nDescriptor(
    translated?.content,
    formatRuntimeOutputText(item.content),
  );
  const isJson = item.contentType === "json" || typeof item.content === "object";
  const content = <div className={isJson ? styles.printed : styles.text}>{text.trim()}</div>;
  // The runtime gives this title where the workflow gives none.
  if (title === "Output" && !item.collapsed) return content;
  return (
    <details className={styles.item} open={!item.collapsed} data-icon={item.iconPreset}>
      <summary className={styles.summary}>{title}</summary>
      {content}
    </details>
  );
});
