/** The declarations and platforms that the page offers, with their labels. */
import type { MessageKey } from "@orvanta/shared/i18n";

export interface ProjectInfoIdDefinition {
  id: string;
  /** In the message namespace "desktop". */
  labelKey: MessageKey<"desktop">;
}

export const WORKFLOW_PROJECT_DECLARATION_DEFINITIONS: readonly ProjectInfoIdDefinition[] = [
  { id: "multilingual", labelKey: "projectDeclarationMultilingual" },
  { id: "multiplatform", labelKey: "projectDeclarationMultiplatform" },
];

export const WORKFLOW_PROJECT_PLATFORM_DEFINITIONS: readonly ProjectInfoIdDefinition[] = [
  { id: "macos", labelKey: "projectPlatformMacos" },
  { id: "windows", labelKey: "projectPlatformWindows" },
  { id: "web", labelKey: "projectPlatformWeb" },
];
