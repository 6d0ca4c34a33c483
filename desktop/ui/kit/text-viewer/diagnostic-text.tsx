import { Well } from "../sheets/index.ts";
import styles from "./text-viewer.module.css";
import { RunDiagnosticTextViewer } from "./text-viewer.tsx";

/** What is seen at once needs no search. */
const SHORT_LINES = 12;
const SHORT_LENGTH = 1000;

interface DiagnosticTextProps {
  text: string;
  ariaLabel: string;
  /** It tells of a failure. */
  hasFailed?: boolean;
}

/** A text of any length, which can be searched if it is long. */
export function DiagnosticText({ text, ariaLabel, hasFailed = false }: DiagnosticTextProps) {
  const tone = hasFailed ? "danger" : undefined;
  const isShort = text.length < SHORT_LENGTH && text.split("\n").length <= SHORT_LINES;
  return isShort ? (
    <Well role="group" aria-label={ariaLabel} data-tone={tone} className={styles.short}>
      {text}
    </Well>
  ) : (
    <RunDiagnosticTextViewer value={text} maxHeight="18rem" ariaLabel={ariaLabel} tone={tone} />
  );
}
