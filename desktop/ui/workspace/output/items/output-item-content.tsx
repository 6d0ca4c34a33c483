import { LongText } from "../../../kit/long-text/index.ts";
import { MarkdownBody } from "../../../kit/markdown/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import {
  formatOutputJson,
  formatOutputText,
  inferOutputContentType,
  type WorkflowOutputItem,
} from "../../../model/output/index.ts";
import { AudioOutputContent } from "./audio-output-content.tsx";
import styles from "./items.module.css";

interface OutputItemContentProps {
  item: Pick<WorkflowOutputItem, "content" | "contentType">;
}

/** What an item says, by the kind of its content. */
export function OutputItemContent({ item: { content, contentType } }: OutputItemContentProps) {
  switch (contentType ?? inferOutputContentType(content)) {
    case "audio":
      return <AudioOutputContent content={content} />;
    case "json":
      return (
        <Well>
          <LongText text={formatOutputJson(content)} />
        </Well>
      );
    case "text":
      return (
        <div className={styles.text}>
          <LongText text={formatOutputText(content)} />
        </div>
      );
    default:
      return <MarkdownBody content={formatOutputText(content)} />;
  }
}
