/** Finds the report of a run in what its process prints. */
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { LONGEST_REPORT_LENGTH } from "@orvanta/shared/run-process";

/**
 * Takes the output of a run process line by line. The report is the last thing that the run itself says,
 * but what it has started, such as a server with its log, may print on for a moment.
 *
 * Only a report has outer braces that stand alone and begins with the id of a run. A workflow can print
 * the report of another run, so a reader that knows the id names it.
 */
export class ReportFinder {
  report: Record<string, unknown> | undefined;
  readonly #readRunId?: () => string | undefined;
  /** The lines of what may be the report. */
  #lines: string[] = [];
  #length = 0;

  constructor(readRunId?: () => string | undefined) {
    this.#readRunId = readRunId;
  }

  /** Takes the next line, with its end, and answers what turns out not to belong to the report. */
  take(line: string): string {
    if (this.#lines.length > 0) return this.#goOn(line);
    if (!line.endsWith("{\n")) return line;
    this.#add("{\n");
    return line.slice(0, -2);
  }

  /** Answers what began like a report and has no end. */
  end(): string {
    const text = this.#lines.join("");
    this.#lines = [];
    this.#length = 0;
    return text;
  }

  #add(line: string): void {
    this.#lines.push(line);
    this.#length += line.length;
  }

  #goOn(line: string): string {
    const isInner = line.startsWith(this.#lines.length === 1 ? '  "runId": ' : "  ");
    if (isInner && this.#length <= LONGEST_REPORT_LENGTH) {
      this.#add(line);
      return "";
    }
    const text = this.end();
    const report = line === "}\n" ? tryParseJson(`${text}}`) : undefined;
    if (!isRecord(report) || !this.#isMeant(report)) return text + this.take(line);
    this.report = report;
    return "";
  }

  #isMeant({ runId }: Record<string, unknown>): boolean {
    return !this.#readRunId || runId === this.#readRunId();
  }
}
