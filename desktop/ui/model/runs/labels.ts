/** How every screen names the state of a run, so that it reads the same everywhere. */
import { i18n, type MessageKeyIn } from "@orvanta/shared/i18n";

type RunStatusTone = "success" | "danger" | "warning" | "muted";

/**
 * Keyed by the status as a record holds it, while key names the message: timed_out is shown with
 * runStatus.timedOut.
 */
const STATUSES: Record<string, { key: MessageKeyIn<"runStatus">; tone: RunStatusTone }> = {
  success: { key: "success", tone: "success" },
  failed: { key: "failed", tone: "danger" },
  timed_out: { key: "timedOut", tone: "danger" },
  aborted: { key: "aborted", tone: "danger" },
  running: { key: "running", tone: "warning" },
  waiting: { key: "waiting", tone: "warning" },
  waiting_for_input: { key: "waitingForInput", tone: "warning" },
  cleared: { key: "cleared", tone: "muted" },
  idle: { key: "idle", tone: "muted" },
};

/**
 * The own-property check keeps a status such as "constructor" from finding a member that every
 * object inherits.
 */
function findStatus(status: string) {
  return Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined;
}

/** An unknown status is shown as it is. */
export function formatRunStatusLabel(status?: string | null, fallback?: string): string {
  // An empty status counts as none, like null and undefined.
  if (!status) return fallback ?? i18n.t("runStatus.unknown");
  const known = findStatus(status);
  return known ? i18n.t(`runStatus.${known.key}`) : status;
}

/**
 * An unknown status gets the muted tone, while its label shows the raw text.
 */
export function getRunStatusTone(status: string): RunStatusTone {
  return findStatus(status)?.tone ?? "muted";
}

/**
 * The views are the message keys themselves, so a view without a text does not compile.
 */
type DiagnosticView = MessageKeyIn<"diagnosticView">;

export function formatDiagnosticViewLabel(view: DiagnosticView): string {
  return i18n.t(`diagnosticView.${view}`);
}

export function formatDiagnosticViewActionLabel(
  view: DiagnosticView,
  action: "open" | "close",
): string {
  return i18n.t(`diagnosticViewAction.${view}.${action}`);
}

/**
 * Without a reason the text for a failed run is given.
 */
export function formatRunFallbackMessage(reason: "failed" | "interrupted" = "failed"): string {
  return i18n.t(reason === "interrupted" ? "runInterruptedFallback" : "runExecutionFailedFallback");
}
