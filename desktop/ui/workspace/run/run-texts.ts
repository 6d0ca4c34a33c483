/** How a run is named and told of in lists and headings. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { formatDateTimeText, formatDesktopMonthDayTime } from "../../kit/dates/index.ts";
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
  return args.join(" ").trim() || translateDesktop("noArgs");
}
