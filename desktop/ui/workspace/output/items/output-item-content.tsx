/*
 * Picks how an item's content is drawn: audio in its player, JSON formatted in a well, text as it
 * stands, and the rest as Markdown. A content type given by the item goes before the one inferred
 * from the content.
 */
import { looksLikeJson, tryParseJson } from "@orvanta/shared/json";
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
      return <PlainText text={formatOutputText(content)} />;
    // Takes markdown and also a type without a case of its own, so that such an item still shows
    // its text. A text like {"a": "*b*"} stays plain, since Markdown would eat the asterisks.
    default: {
      const text = formatOutputText(content);
      // Its signs are no marks.
      const isJson = looksLikeJson(text) && tryParseJson(text) !== undefined;
      return isJson ? <PlainText text={text} /> : <MarkdownBody content={text} />;
    }
  }
}

function PlainText({ text }: { text: string }) {
  return (
    <div className={styles.text}>
      <LongText text={text} />
    </div>
  );
}
