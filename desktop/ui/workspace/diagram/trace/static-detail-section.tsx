import { CollapsibleSection } from "../../../kit/sheets/index.ts";
import { DiagnosticText } from "../../../kit/text-viewer/index.ts";
import type { DiagramStaticDetail } from "../details/index.ts";
import { JsonBlock } from "./json-section.tsx";

/** A part of the node's configuration. */
export function DiagramStaticDetailSection({ detail }: { detail: DiagramStaticDetail }) {
  const { title, value, defaultOpen } = detail;
  const isSource = typeof value === "string";
  return (
    <CollapsibleSection title={title} meta={isSource ? "source" : "JSON"} defaultOpen={defaultOpen}>
      {() =>
        isSource ? (
          <DiagnosticText text={value} ariaLabel={title} />
        ) : (
          <JsonBlock title={title} value={value} />
        )
      }
    </CollapsibleSection>
  );
}
