import { i18n, type MessageKey } from "@orvanta/shared/i18n";
import {
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "../../kit/dates/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";

const t = (key: MessageKey<"desktop">, values?: Record<string, string>) =>
  i18n.t(key, { ns: "desktop", ...values });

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
  return time === null ? t("editedTimeUnknown") : t("editedAtTime", { time });
}

/** Where a project is beside this machine; nothing for one that is only here. */
export function getProjectSourceLabel(project: ProjectSummary): string | undefined {
  const { local, server, hasDraft, latest } = project;
  if (local?.origin === "builtin") return t(server ? "builtinProjectLinked" : "builtinProject");
  if (local) return server || local.serverBinding ? t("linkedOnline") : undefined;
  if (!server) return undefined;
  return t(hasDraft && !latest ? "onlineDraft" : "onlineProject");
}
