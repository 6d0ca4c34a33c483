/*
 * Offers the buttons that go with a run's result: one for each diagnostic view, and one that
 * copies the result as text. The views appear only if the caller passes `onOpen`, and the caller
 * also keeps which of them is open. The text to copy is put together at the click, from the props
 * of that render. `CopyButton` keeps just its own short-lived state, which tells whether the
 * copying worked.
 */
import { Check, Copy, FileText, Network, type LucideIcon } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import type { WorkflowOutputItem } from "../../../model/output/index.ts";
import {
  formatDiagnosticViewActionLabel,
  hasCopyableRunContent,
  readCopyableRunContent,
  type LocalRunRecord,
  type RunTimer,
} from "../../../model/runs/index.ts";
import { readRunErrorMessage } from "./run-error-message.ts";
import styles from "./summary.module.css";

/**
 * The keys are both the type `ResultView` and the values given to `onOpen`, and their order is
 * that of the buttons. A new view needs its icon here.
 */
const VIEWS = { trace: Network, logs: FileText } satisfies Record<string, LucideIcon>;

type ResultView = keyof typeof VIEWS;

interface RunResultActionsProps {
  /** The view that is open now, and closes when it is chosen again. */
  activeView?: ResultView;
  ariaLabel?: string;
  copyAriaLabel?: string;
  disabled?: boolean;
  /** Without it, the run can't be looked into here. */
  onOpen?(view: ResultView): void;
  /** What is copied; the items and timers of the run where there is none. */
  outputMarkdown?: string;
  run?: LocalRunRecord | null;
  items?: WorkflowOutputItem[];
  timers?: RunTimer[];
}

export function RunResultActions(props: RunResultActionsProps) {
  const { activeView, ariaLabel, copyAriaLabel, disabled, onOpen, run } = props;
  const { t } = useTranslation();
  // True for whatever status is not "success". Without a run it is null or undefined, which counts
  // as no failure.
  const hasFailed = run && run.status !== "success";

  function readText(): string {
    // The props go in whole, as they carry the Markdown, items and timers to choose from. If there
    // is no content, the `trim` below takes off the blank line that would otherwise stand before
    // the reason.
    const said = readCopyableRunContent(run, props);
    // Without the reason, it would read like a success.
    return hasFailed ? `${said}\n\n${readRunErrorMessage(run)}`.trim() : said;
  }

  return (
    <div role="group" className={styles.actions} aria-label={ariaLabel ?? t("runResultActions")}>
      {onOpen &&
        Object.entries(VIEWS).map(([name, Icon]) => {
          const view = name as ResultView;
          // A click calls `onOpen` with the same view whether it is open or not, so closing it is
          // up to the caller. Here it changes only the title and the pressed state.
          const isActive = view === activeView;
          return (
            <DesktopIconButton
              key={view}
              size="sm"
              title={formatDiagnosticViewActionLabel(view, isActive ? "close" : "open")}
              aria-pressed={isActive}
              disabled={disabled}
              onClick={() => onOpen(view)}
            >
              <Icon />
            </DesktopIconButton>
          );
        })}
      <CopyButton
        label={copyAriaLabel ?? t("copyRunOutput")}
        disabled={disabled || !(hasFailed || hasCopyableRunContent(run, props))}
        readText={readText}
      />
    </div>
  );
}

/** How long the button says what has become of the text. */
const COPIED_MS = 1400;
const COPY_FAILED_MS = 2200;

interface CopyButtonProps {
  label: string;
  disabled?: boolean;
  readText(): string;
}

function CopyButton({ label, disabled, readText }: CopyButtonProps) {
  const { t } = useTranslation();
  const [state, setState] = useState<"copy" | "copied" | "copyFailed">("copy");

  function tell(result: "copied" | "copyFailed", ms: number): void {
    setState(result);
    // The timer resets only the result it was started for. If a copy fails at 0 ms and another
    // works at 1000 ms, the timer of the failure finds "copied" at 2200 ms and leaves it, and the
    // second timer clears it at about 2400 ms.
    setTimeout(() => setState((current) => (current === result ? "copy" : current)), ms);
  }

  async function copy(): Promise<void> {
    try {
      // The text is read inside the `try`, so an error while it is put together is told as a
      // failed copy too.
      await navigator.clipboard.writeText(readText());
      tell("copied", COPIED_MS);
    } catch {
      tell("copyFailed", COPY_FAILED_MS);
    }
  }

  return (
    <>
      <span role="status" data-unseen>
        {state !== "copy" && t(state)}
      </span>
      <DesktopIconButton
        size="sm"
        title={t(state)}
        aria-label={label}
        disabled={disabled}
        onClick={() => void copy()}
      >
        {state === "copied" ? <Check /> : <Copy />}
      </DesktopIconButton>
    </>
  );
}
