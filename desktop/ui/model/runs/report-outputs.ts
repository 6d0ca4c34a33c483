/** What a report has to show or to copy. */
import { isRecord } from "@orvanta/shared/json";
import { readOutputItemsFromReport } from "@orvanta/shared/live-runs";
import { formatRunFallbackMessage } from "./labels.ts";
import type { LocalRunRecord, RunReport, RunTimer } from "./types.ts";

function shouldRenderRunDiagnosticMarkdown(report: RunReport): boolean {
  return (
    ["failed", "aborted", "timed_out"].includes(report.status) &&
    isRecord(report.runner) &&
    readOutputItemsFromReport(report).length === 0
  );
}

/** What the run view shows of a run that failed without any output. */
export function readRunDiagnosticMarkdown(report: RunReport): string {
  if (!shouldRenderRunDiagnosticMarkdown(report)) return "";
  const { exitCode, runtimeDir, command, stderr, stdout } = report.runner ?? {};
  return [
    formatRunFallbackMessage(),
    "",
    ...(typeof exitCode === "number" ? [`- exitCode: ${exitCode}`] : []),
    ...(runtimeDir ? [`- runtimeDir: ${runtimeDir}`] : []),
    ...(command ? [`- command: \`${command}\``] : []),
    ...formatPrintedText("stderr", stderr),
    ...formatPrintedText("stdout", stdout),
  ].join("\n");
}

function formatPrintedText(name: string, printed = ""): string[] {
  const text = printed.trim();
  return text === "" ? [] : ["", `${name}:`, "```text", text, "```"];
}

/** Empty when there is nothing to copy. */
export function readCopyableRunContent(
  run?: LocalRunRecord | null,
  shown: { outputMarkdown?: string; timers?: RunTimer[] } = {},
): string {
  const markdown = shown.outputMarkdown?.trim();
  if (markdown || !run) return markdown ?? "";
  const items = readOutputItemsFromReport(run.report);
  const timers = shown.timers ?? run.report.timers ?? [];
  return items.length + timers.length === 0 ? "" : JSON.stringify({ items, timers }, null, 2);
}
