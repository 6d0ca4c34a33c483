/** How a run is named and told of in lists and headings. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { formatDateTimeText, formatDesktopMonthDayTime } from "../../kit/dates/index.ts";
import { parseFileParamReferences } from "../../model/params/index.ts";
import type { RunHistoryEntry } from "../../model/runs/index.ts";

type NamedRun = Pick<RunHistoryEntry, "entrypointId" | "entrypointTitle" | "createdAt">;

/** `Run record · Plan the baking [plan] · 05-01 14:03` */
export function formatWorkflowRunSummaryTitle(run: NamedRun): string {
  const { entrypointId, entrypointTitle, createdAt } = run;
  const title = entrypointTitle?.trim() || translateDesktop("defaultLegacyEntrypoint");
  const entrypoint = entrypointId?.trim() ? `${title} [${entrypointId}]` : title;
  const time = formatDesktopMonthDayTime(createdAt);
  return time === null
    ? translateDesktop("runRecordWithEntrypoint", { entrypoint })
    : translateDesktop("runRecordWithEntrypointAndTime", { entrypoint, time });
}

/** A time that nobody can read is shown as it is. */
export function formatDate(value: string | undefined): string {
  return value ? formatDateTimeText(value) : "-";
}

export function formatWorkflowRunArgs(args: string[]): string {
  return args.map(formatArg).join(" ").trim() || translateDesktop("noArgs");
}

/** Files are told by their names: all that comes before these is the same for each. */
function formatArg(arg: string): string {
  const files = parseFileParamReferences(arg);
  return files.length > 0 ? files.map(({ name }) => name).join(", ") : arg;
}
