/*
 * Turns the state of a built-in project into one translated line about its download or
 * installation. Projects other than the two named here, and states with nothing to wait for, give
 * undefined.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type { BuiltinProjectState } from "../../../host/builtin-projects/types.ts";

const DOWNLOADING = {
  opencode: "builtinDownloadingOpenCode",
  "developer-assistant": "builtinDownloadingAssistant",
} as const;

const INSTALLING = {
  opencode: "builtinInstallingOpenCode",
  "developer-assistant": "builtinInstallingAssistant",
} as const;

/** What the user waits for while the assistant is made ready, with the OpenCode that it needs. */
export function describeAssistantPreparation(state: BuiltinProjectState): string | undefined {
  const { id, status, progress: percent } = state;
  if (id !== "opencode" && id !== "developer-assistant") return undefined;
  // Compared with undefined, so that 0 still counts as progress. An unknown percentage leaves this
  // part of the sentence empty.
  const progress = percent === undefined ? "" : translateDesktop("builtinProgress", { percent });
  if (status === "downloading") return translateDesktop(DOWNLOADING[id], { progress });
  if (status === "installing") return translateDesktop(INSTALLING[id], { progress });
  if (status !== "paused") return undefined;
  // A pause has a text of its own for each case, and rounds the number: 41.6 is told as 42.
  return percent === undefined
    ? translateDesktop("downloadPausedStatus")
    : translateDesktop("downloadPausedStatusProgress", { progress: Math.round(percent) });
}
