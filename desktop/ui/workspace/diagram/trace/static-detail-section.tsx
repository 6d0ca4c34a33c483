import { LongText } from "../../../kit/long-text/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import type { DiagramStaticDetail } from "../details/index.ts";
import { JsonBlock } from "./json-section.tsx";
import { TraceSection } from "./section.tsx";

/** A part of the node's configuration. */
export function DiagramStaticDetailSection({ detail }: { detail: DiagramStaticDetail }) {
  const { title, value, defaultOpen } = detail;
  const isSource = typeof value === "string";
  return (
    <TraceSection title={title} meta={isSource ? "source" : "JSON"} defaultOpen={defaultOpen}>
      {() =>
        isSource ? (
          <Well>
            <LongText text={value} />
          </Well>
        ) : (
          <JsonBlock title={title} value={value} />
        )
      }
    </TraceSection>
  );
}
