import { translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { readOrvantaI18nTextDescriptors } from "@orvanta/shared/i18n/page";
import {
  CircleCheck,
  CircleX,
  Code,
  FileText,
  Info,
  List,
  Quote,
  StickyNote,
  TriangleAlert,
  type LucideIcon,
} from "lucide-react";
import { memo } from "react";
import { Step } from "../../kit/lists/index.ts";
import { MarkdownBody } from "../../kit/markdown/index.ts";
import { Well } from "../../kit/sheets/index.ts";
import { formatRuntimeOutputText, type WorkflowOutputItem } from "../../model/output/index.ts";
import styles from "./run-output.module.css";

const ICONS: Record<NonNullable<WorkflowOutputItem["iconPreset"]>, LucideIcon> = {
  info: Info,
  success: CircleCheck,
  warning: TriangleAlert,
  error: CircleX,
  note: StickyNote,
  code: Code,
  list: List,
  quote: Quote,
  none: FileText,
};

/**
 * Draws only what has changed: a list that streams is a new one in every frame, its items are not. An
 * item is known by its place. Its id can be another one in the final report, and what the user has opened
 * or selected in it must stay.
 */
export const OutputItems = memo(function OutputItems({ items }: { items: WorkflowOutputItem[] }) {
  return items.map((item, place) => <OutputItem key={place} item={item} />);
});

const OutputItem = memo(function OutputItem({ item }: { item: WorkflowOutputItem }) {
  const translated = readOrvantaI18nTextDescriptors(item);
  const title = translateOrvantaI18nDescriptor(translated?.title, item.title);
  const text = translateOrvantaI18nDescriptor(
    translated?.content,
    formatRuntimeOutputText(item.content),
  );
  const content = renderContent(item, text);
  // The runtime gives this title where the workflow gives none; a run that was stopped says it twice.
  const isTitled = title !== "Output" && title !== text.replace(/[.。]$/, "");
  if (!isTitled && !item.collapsed) return content;
  const Icon = ICONS[item.iconPreset ?? "none"];
  return (
    <Step
      className={styles.step}
      data-shown={!item.collapsed || undefined}
      icon={<Icon />}
      title={title}
      state={item.iconPreset === "error" ? "failed" : undefined}
      open={!item.collapsed}
    >
      {content}
    </Step>
  );
});

function renderContent({ content, contentType }: WorkflowOutputItem, text: string) {
  const isData = contentType === "json" || (typeof content === "object" && content !== null);
  if (isData) return <Well>{text}</Well>;
  if (contentType === "text") return <div className={styles.text}>{text.trim()}</div>;
  return <MarkdownBody content={text} />;
}
