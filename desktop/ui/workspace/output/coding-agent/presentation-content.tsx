/*
 * Renders the sections of a presentation one below the other, or a single line of text when there
 * are none. A list section becomes rows with an optional status mark and meta text; a value
 * section becomes long text, with JSON laid out over several lines. The components keep no state
 * and depend on the presentation they are given, apart from looking up translated texts.
 */
import { tryParseJson } from "@orvanta/shared/json";
import { Circle, CircleCheck, CircleX, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { LongText } from "../../../kit/long-text/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { Tone } from "../../../kit/theme/index.ts";
import { formatOutputJson, formatOutputText } from "../../../model/output/index.ts";
import {
  openCodeText,
  type OpenCodeListEntry,
  type OpenCodeOutputPresentation,
  type OpenCodeOutputSection,
} from "../presentation/index.ts";
import styles from "./presentation-content.module.css";

/** What stands below the line that tells the activity. */
export function OpenCodeOutputPresentationContent({
  presentation: { sections, emptyText = openCodeText("noAdditionalDetails") },
}: {
  presentation: OpenCodeOutputPresentation;
}) {
  // The presentation may bring its own text for this case; the general one steps in when emptyText
  // is undefined.
  if (sections.length === 0) return <p className={styles.empty}>{emptyText}</p>;
  return (
    <div className={styles.sections}>
      {sections.map((section, place) => (
        <Section key={place} section={section} />
      ))}
    </div>
  );
}

function Section({ section }: { section: OpenCodeOutputSection }) {
  // The type is checked first because the tone is read from value sections alone; a list is never
  // marked as an error here.
  const isError = section.type === "value" && section.tone === "error";
  return (
    <section
      aria-label={section.label}
      data-section={section.type}
      data-tone={isError ? "danger" : undefined}
    >
      <h5 className={styles.label}>{section.label}</h5>
      {section.type === "list" ? (
        <EntryList items={section.items} />
      ) : (
        <div className={styles.value}>
          <LongText text={formatValue(section.value)} />
        </div>
      )}
    </section>
  );
}

/** Many tools answer with JSON on one line. */
function formatValue(value: unknown): string {
  // Only text that opens with a brace or bracket, after optional spaces, is tried as JSON. A plain
  // answer such as "42" or "true" is thus not parsed.
  if (typeof value !== "string" || !/^\s*[{[]/.test(value)) return formatOutputText(value);
  const data = tryParseJson(value);
  // Text that just looks like JSON, such as "[1/3] done", fails to parse and is shown as it came.
  return data === undefined ? value : formatOutputJson(data);
}

/**
 * The Record type demands a mark for each status a list entry can have, so a new status fails to
 * compile until it gets one here. Pending and running have no tone and leave the attribute off.
 */
const STATUS_MARKS: Record<
  NonNullable<OpenCodeListEntry["status"]>,
  { icon: ReactNode; tone?: Tone }
> = {
  pending: { icon: <Circle /> },
  running: { icon: <Ring /> },
  success: { icon: <CircleCheck />, tone: "success" },
  failed: { icon: <CircleX />, tone: "danger" },
  cleared: { icon: <TriangleAlert />, tone: "warning" },
};

/**
 * Entries without a status, such as changed files, get no mark. The icon is named in words for
 * screen readers, and the title attribute holds the full label. Rows are keyed by their place,
 * since labels may repeat and entries have no id.
 */
function EntryList({ items }: { items: OpenCodeListEntry[] }) {
  return (
    <ul className={styles.list}>
      {items.map(({ label, status, meta }, place) => (
        <li key={place} data-status={status}>
          {status && (
            <span
              role="img"
              aria-label={openCodeText(`status.${status}`)}
              className={styles.mark}
              data-tone={STATUS_MARKS[status].tone}
            >
              {STATUS_MARKS[status].icon}
            </span>
          )}
          <span className={styles.entry} title={label}>
            {label}
          </span>
          {meta && <span className={styles.meta}>{meta}</span>}
        </li>
      ))}
    </ul>
  );
}
