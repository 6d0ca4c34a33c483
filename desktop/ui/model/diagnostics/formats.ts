/** The states that the diagram tells apart; none where a step has not run. */
export type DiagramStatus = "success" | "failed" | "running" | "waiting";

const DIAGRAM_STATUSES: Record<string, DiagramStatus> = {
  success: "success",
  failed: "failed",
  aborted: "failed",
  timed_out: "failed",
  running: "running",
  waiting: "waiting",
  waiting_for_input: "waiting",
};

export function diagramStatus(status?: string | null): DiagramStatus | undefined {
  return status && Object.hasOwn(DIAGRAM_STATUSES, status) ? DIAGRAM_STATUSES[status] : undefined;
}

/** Never below 0, as a clock that was set back meanwhile would have it. */
export function formatDuration(duration?: number | null): string {
  if (typeof duration !== "number" || !Number.isFinite(duration)) return "-";
  const ms = Math.max(0, duration);
  return ms < 1000 ? `${ms}ms` : `${(ms / 1000).toFixed(2)}s`;
}

/** How long a run took. While it works, nobody knows. */
export function formatRunTime(run: { status: string; durationMs: number }): string {
  return formatDuration(run.status === "running" ? undefined : run.durationMs);
}

export function formatJson(value: unknown): string {
  return JSON.stringify(value, null, 2) ?? "undefined";
}

/** What begins every sequence that steers a terminal; in a JSON text, it is written out. */
const ESCAPE = String.raw`(?:\x1b|\\u001b)`;

/** By which a program colours what it prints, moves the cursor, links a text or names the window. */
const TERMINAL_CODES = RegExp(
  [
    String.raw`${ESCAPE}\[[0-?]*[ -/]*[@-~]`,
    String.raw`${ESCAPE}[\]PX^_][^\n\x07\x1b]{0,1000}?(?:\x07|\\u0007|${ESCAPE}\\{1,2})`,
    String.raw`${ESCAPE}[ #%()*+./-]?[0-~]`,
  ].join("|"),
  "g",
);

export function removeTerminalCodes(text: string): string {
  return text.replace(TERMINAL_CODES, "");
}
