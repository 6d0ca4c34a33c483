/*
 * Draws the terminal's sheet around a bare element into which `showTerminal` puts the screen. The
 * shell and its state live outside React, so leaving the panel doesn't by itself discard them. The
 * header's parts read that state through `useTerminal`, and their buttons call functions of
 * `open-terminal.ts`, whose effects come back as a changed state.
 */
import { Check, Copy, RotateCw, SquareTerminal, TriangleAlert, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { readTabReleaseHint } from "../../kit/focus/index.ts";
import { PanelHeader, Sheet } from "../../kit/sheets/index.ts";
import { EmptyState, Ring, StatusDot } from "../../kit/states/index.ts";
import { joinClassNames, type Tone } from "../../kit/theme/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import {
  copyTerminalSelection,
  endOpenTerminal,
  restartTerminal,
  showTerminal,
  useTerminal,
} from "./open-terminal.ts";
import styles from "./terminal-panel.module.css";
import { readTerminalOwnerName } from "./terminal-place.ts";
import type { TerminalState } from "./terminal.ts";

/**
 * `satisfies` makes a status without a label a compile error, while `as const` keeps the keys
 * literal for `t`.
 */
const STATUS_LABELS = {
  connecting: "terminalStatusConnecting",
  running: "terminalStatusRunning",
  exited: "terminalStatusExited",
  error: "terminalStatusError",
  unavailable: "terminalStatusUnavailable",
} as const satisfies Record<TerminalState["status"], string>;

/**
 * Partial on purpose: `connecting` and `unavailable` have no entry, so the dot gets `undefined` as
 * its tone.
 */
const STATUS_TONES: Partial<Record<TerminalState["status"], Tone>> = {
  running: "success",
  exited: "warning",
  error: "danger",
};

const COPY_STATES = {
  idle: { label: "copySelection", icon: <Copy /> },
  copying: { label: "copying", icon: <Ring /> },
  copied: { label: "copied", icon: <Check /> },
  error: { label: "copyFailedRetry", icon: <TriangleAlert /> },
} as const satisfies Record<TerminalState["copyState"], object>;

/** The shell of the open project or folder. */
export function TerminalPanel() {
  const { t } = useTranslation("desktop");
  const status = useTerminal((state) => state.status);
  const message = useTerminal((state) => state.message);
  const isAvailable = status !== "unavailable";
  const viewport = useRef<HTMLDivElement>(null);
  // Runs once for each mount, and what `showTerminal` returns is React's cleanup. The `!` holds
  // because the viewport is always rendered: without a terminal it is only hidden. Rendering it
  // conditionally would leave the ref null here, and no later run would make up for it.
  useEffect(() => showTerminal(viewport.current!), []);
  return (
    <Sheet
      className={styles.terminal}
      aria-label={t("projectTerminal")}
      aria-busy={status === "connecting"}
    >
      <PanelHeader
        className={styles.bar}
        icon={<SquareTerminal />}
        title={t("terminal")}
        detail={<TerminalStatus />}
        keyHint={readTabReleaseHint()}
        actions={
          <>
            <CopyButton />
            <DesktopIconButton
              title={t("restartTerminal")}
              disabled={!isAvailable}
              onClick={restartTerminal}
            >
              <RotateCw />
            </DesktopIconButton>
            <DesktopIconButton title={t("closeTerminal")} onClick={endOpenTerminal}>
              <X />
            </DesktopIconButton>
          </>
        }
      />
      {/* The class tells the window's own keys that they belong to the shell here. */}
      <div
        ref={viewport}
        role="group"
        aria-label={t("terminalOutputAndInput")}
        className={joinClassNames("terminal-panel-container", styles.viewport)}
        hidden={!isAvailable}
      />
      {!isAvailable && (
        <EmptyState icon={<SquareTerminal />} title={message || t("localProjectOnlyTerminal")} />
      )}
    </Sheet>
  );
}

function TerminalStatus() {
  const { t } = useTranslation("desktop");
  const { status, message } = useTerminal();
  const owner = useDesktopStore(readTerminalOwnerName);
  // When unavailable, the message already stands in the empty state below, so the header names the
  // owner instead. Otherwise the message comes first, such as the shell and its folder while
  // running. `||` lets an empty message fall through to the owner, which `??` would not.
  const context =
    status === "unavailable"
      ? (owner ?? t("noAvailableProject"))
      : message || (owner ?? t("noAvailableTerminal"));
  return (
    <p role="status" aria-live="polite" aria-atomic className={styles.status}>
      <StatusDot tone={STATUS_TONES[status]} />
      <span>{t(STATUS_LABELS[status])}</span>
      <span className={styles.context} title={context}>
        {context}
      </span>
    </p>
  );
}

/**
 * The status text is empty while idle, so a screen reader hears only the steps of a copy. The
 * button is off during `copying`, which keeps a second click from starting another copy; a changed
 * selection brings the state back to `idle`.
 */
function CopyButton() {
  const { t } = useTranslation("desktop");
  const { copyState, hasSelection } = useTerminal();
  const { label, icon } = COPY_STATES[copyState];
  return (
    <>
      <span role="status" data-unseen>
        {copyState !== "idle" && t(label)}
      </span>
      <DesktopIconButton
        title={t(label)}
        aria-keyshortcuts="Control+C Meta+C"
        disabled={!hasSelection || copyState === "copying"}
        onClick={() => void copyTerminalSelection()}
      >
        {icon}
      </DesktopIconButton>
    </>
  );
}
