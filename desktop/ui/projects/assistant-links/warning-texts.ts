import type { DeveloperAssistantLinkWarning } from "@orvanta/shared/developer-assistant";
import { translateDesktop } from "@orvanta/shared/i18n";

const TEXTS = {
  project_not_imported: "assistantLinkWarningNotImported",
  project_not_editable: "assistantLinkWarningNotEditable",
  path_unavailable: "assistantLinkWarningPathUnavailable",
  manifest_invalid: "assistantLinkWarningManifestInvalid",
  folder_not_registered: "assistantLinkWarningFolderNotRegistered",
} as const;

/** `name` is that of the warning's target, or of its source where the links themselves can't be read. */
export function formatWorkspaceWarning(
  { code }: Pick<DeveloperAssistantLinkWarning, "code">,
  name: string,
): string {
  return translateDesktop(TEXTS[code], { project: name, folder: name });
}
