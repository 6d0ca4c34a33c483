/** What a report has to show or to copy. */
import { isRecord } from "@orvanta/shared/json";
import { readOutputItemsFromReport } from "@orvanta/shared/live-runs";
import { removeTerminalCodes } from "../diagnostics/index.ts";
import { formatRunFallbackMessage } from "./labels.ts";
import {
  formatOutputItemText,
  inferOutputContentType,
  readTextWithoutPictures,
  type WorkflowOutputItem,
} from "../output/index.ts";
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
  const text = removeTerminalCodes(printed).trim();
  return text === "" ? [] : ["", `${name}:`, "```text", text, "```"];
}

interface ShownResult {
  outputMarkdown?: string;
  /** Those of the run without them. */
  items?: WorkflowOutputItem[];
  timers?: RunTimer[];
}

/**
 * As the user has read it, with the labels of pictures in their place; as a record where not all of it is text.
 * Empty when there is nothing to copy.
 */
export function readCopyableRunContent(
  run?: LocalRunRecord | null,
  shown: ShownResult = {},
): string {
  if (!hasCopyableRunContent(run, shown)) return "";
  const markdown = shown.outputMarkdown?.trim();
  if (markdown) return readTextWithoutPictures(markdown);
  const result = readResult(run, shown);
  const said = result.items.filter((item) => !isAssistantActivity(item));
  const isText = said.every(({ content }) => inferOutputContentType(content) === "markdown");
  if (said.length === 0 || !isText) return JSON.stringify(result, null, 2);
  return readTextWithoutPictures(said.map(formatOutputItemText).join("\n\n"));
}

/** A step of the developer assistant, such as a file that it has read. */
function isAssistantActivity({ metadata, content }: WorkflowOutputItem): boolean {
  return isRecord(content) && String(metadata?.kind).startsWith("opencode-");
}

/** The text itself may be long, and is needed only when it is copied. */
export function hasCopyableRunContent(
  run?: LocalRunRecord | null,
  shown: ShownResult = {},
): boolean {
  const { items, timers } = readResult(run, shown);
  return Boolean(shown.outputMarkdown?.trim()) || items.length + timers.length > 0;
}

function readResult(run: LocalRunRecord | null | undefined, shown: ShownResult) {
  return {
    items: shown.items ?? readOutputItemsFromReport(run?.report),
    timers: shown.timers ?? run?.report.timers ?? [],
  };
}
