import { translateDesktop } from "@orvanta/shared/i18n";
import {
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "../../kit/dates/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";

/** The nearer the day, the less of it is told. */
export function formatEditedTime(value: string | null | undefined, now = new Date()): string {
  const edited = new Date(value ?? "");
  const isSameYear = edited.getFullYear() === now.getFullYear();
  const time =
    edited.toDateString() === now.toDateString()
      ? formatDesktopTime(edited)
      : isSameYear
        ? formatDesktopMonthDayTime(edited)
        : formatDesktopDateTime(edited, { precision: "minute" });
  return time === null
    ? translateDesktop("editedTimeUnknown")
    : translateDesktop("editedAtTime", { time });
}

/** Where a project is beside this machine; nothing for one that is only here. */
export function getProjectSourceLabel(project: ProjectSummary): string | undefined {
  const { local, server, hasDraft, latest } = project;
  if (local?.origin === "builtin")
    return translateDesktop(server ? "builtinProjectLinked" : "builtinProject");
  if (local) return server || local.serverBinding ? translateDesktop("linkedOnline") : undefined;
  if (!server) return undefined;
  return translateDesktop(hasDraft && !latest ? "onlineDraft" : "onlineProject");
}
