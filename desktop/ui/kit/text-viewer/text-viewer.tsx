/*
 * Shows a text under a search field. The text is folded, the query gives the places of its
 * matches, and these go with the active index to `useMatchHighlights`, which marks them in the
 * pane and scrolls to the active one. Typing starts again at the first match, and the buttons move
 * only the index.
 */
import { ChevronDown, ChevronUp } from "lucide-react";
import { useMemo, useRef, useState, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, SearchField } from "../controls/index.ts";
import { isLetterKey } from "../focus/index.ts";
import { LongText } from "../long-text/index.ts";
import { findMatches, foldCase } from "./find-matches.ts";
import { useMatchHighlights } from "./match-highlights.ts";
import styles from "./text-viewer.module.css";

interface RunDiagnosticTextViewerProps {
  value: string;
  /** Its height, as a CSS length. Without it, it takes the room that there is. */
  maxHeight?: string;
  ariaLabel: string;
  tone?: "danger";
}

/** Logs and JSON, with a search that marks all matches and walks from one to the next. */
export function RunDiagnosticTextViewer(props: RunDiagnosticTextViewerProps) {
  const { value, maxHeight, ariaLabel, tone } = props;
  const { t } = useTranslation("common");
  const text = useRef<HTMLPreElement>(null);
  const [query, setQuery] = useState("");
  // Counts from 0, though it is shown from 1. The buttons go round: with 5 matches, back from 0 is
  // (0 - 1 + 5) % 5 = 4, and on from 4 is 0.
  const [activeIndex, setActiveIndex] = useState(0);
  const foldedText = useMemo(() => foldCase(value), [value]);
  // Must stay the same array until text or query changes: the highlight effects depend on it, and
  // a new one would scroll back to the active match.
  const places = useMemo(() => findMatches(foldedText, query), [foldedText, query]);
  const count = places.length;
  // A new text may have fewer matches: index 7 of 5 goes back to 0. Without the first condition, 0
  // matches at index 0 would set the state in every render, without end.
  if (activeIndex > 0 && activeIndex >= count) setActiveIndex(0);
  // Trimmed as in `findMatches`, and folding keeps the length, so that " ERROR " marks 5 letters.
  useMatchHighlights(text, { places, length: query.trim().length, activeIndex });

  function search(next: string): void {
    setQuery(next);
    setActiveIndex(0);
  }

  return (
    <div className={styles.viewer} style={maxHeight ? { height: maxHeight } : undefined}>
      <header className={styles.toolbar}>
        <SearchField
          type="search"
          className={styles.search}
          aria-label={t("searchDiagnostics")}
          placeholder={t("searchDiagnostics")}
          value={query}
          onChange={(event) => search(event.target.value)}
          onClear={() => search("")}
          clearLabel={t("clearDiagnosticSearch")}
        />
        <output aria-live="polite" className={styles.count}>
          {count === 0 ? "0/0" : `${activeIndex + 1}/${count}`}
        </output>
        <DesktopIconButton
          size="sm"
          title={t("previousMatch")}
          disabled={count === 0}
          onClick={() => setActiveIndex((activeIndex - 1 + count) % count)}
        >
          <ChevronUp />
        </DesktopIconButton>
        <DesktopIconButton
          size="sm"
          title={t("nextMatch")}
          disabled={count === 0}
          onClick={() => setActiveIndex((activeIndex + 1) % count)}
        >
          <ChevronDown />
        </DesktopIconButton>
      </header>
      <pre
        ref={text}
        role="group"
        tabIndex={0}
        aria-label={ariaLabel}
        data-tone={tone}
        className={styles.text}
        onKeyDown={selectText}
      >
        <LongText text={value} />
      </pre>
    </div>
  );
}

/** Ctrl+A would select the whole window. */
function selectText(event: KeyboardEvent<HTMLElement>): void {
  if (!(event.ctrlKey || event.metaKey) || !isLetterKey(event.nativeEvent, "a")) return;
  event.preventDefault();
  const text = event.currentTarget;
  // A long one knows how to be copied when nothing around it is selected.
  getSelection()!.selectAllChildren(text.firstElementChild ?? text);
}
