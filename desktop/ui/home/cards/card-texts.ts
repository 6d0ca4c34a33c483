import { translateDesktop } from "@orvanta/shared/i18n";
import { formatDesktopTime } from "../../kit/dates/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { formatShortDateTime } from "../short-time.ts";

/** The nearer the day, the less of it is told. */
export function formatEditedTime(value: string | null | undefined, now = new Date()): string {
  const edited = new Date(value ?? "");
  const time =
    edited.toDateString() === now.toDateString()
      ? formatDesktopTime(edited)
      : formatShortDateTime(edited, now);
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

/** Whether the signed-in user may have the sources of a server project, and there are any. */
export function canLocalizeServerProject({ server }: ProjectSummary): boolean {
  return server?.sourceDownload?.allowed === true && server.sourceDownload.available === true;
}

/** What bringing it to this machine is called, and why it can't be done. */
export function formatServerLocalizationActionLabel(
  { server }: ProjectSummary,
  mode: "download" | "copy",
): string {
  const action = translateDesktop(mode === "download" ? "downloadToLocal" : "copyAsLocalProject");
  const { allowed, available, sourceMode } = server?.sourceDownload ?? {};
  if (allowed !== true) return translateDesktop("localizationNoPermission", { action });
  if (available === true) return action;
  return translateDesktop(
    sourceMode === "bundled" ? "localizationNoSource" : "localizationNoPublishedSource",
    { action },
  );
}
