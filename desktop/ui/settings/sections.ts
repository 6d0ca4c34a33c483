import type { MessageKey } from "@orvanta/shared/i18n";
import { Bot, PackageCheck, Palette, Settings, UserRound, type LucideIcon } from "lucide-react";
import type { ComponentType } from "react";
import { LateViews } from "../kit/late-view/index.ts";
import type { ThemeSettingsPanelProps } from "./appearance/index.ts";
import type { ProfileSettingsPanelProps } from "./profile/index.ts";

export type SettingsSectionId = "profile" | "appearance" | "builtin" | "ai" | "system";

/** What the page hands to the section in sight; each takes what it needs. */
type SettingsPanelProps = ProfileSettingsPanelProps & ThemeSettingsPanelProps;

interface SettingsSection {
  id: SettingsSectionId;
  label: MessageKey<"desktop">;
  icon: LucideIcon;
  Panel: ComponentType<SettingsPanelProps>;
}

const panels = new LateViews<SettingsPanelProps>();

/** Loads what is not there yet of every section. */
export function loadSettingsSections(): Promise<void> {
  return panels.loadAll();
}

/** In the order of the navigation. Each is loaded when it is first shown. */
export const SETTINGS_SECTIONS: readonly [SettingsSection, ...SettingsSection[]] = [
  {
    id: "profile",
    label: "settingsSectionProfile",
    icon: UserRound,
    Panel: panels.add(async () => (await import("./profile/index.ts")).ProfileSettingsPanel),
  },
  {
    id: "appearance",
    label: "settingsSectionAppearance",
    icon: Palette,
    Panel: panels.add(async () => (await import("./appearance/index.ts")).ThemeSettingsPanel),
  },
  {
    id: "builtin",
    label: "settingsSectionBuiltin",
    icon: PackageCheck,
    Panel: panels.add(
      async () => (await import("./builtin-projects/index.ts")).BuiltinProjectsPanel,
    ),
  },
  {
    id: "ai",
    label: "settingsSectionAi",
    icon: Bot,
    Panel: panels.add(async () => (await import("./ai/index.ts")).SystemAiSettingsPanel),
  },
  {
    id: "system",
    label: "settingsSectionSystem",
    icon: Settings,
    Panel: panels.add(async () => (await import("./system/index.ts")).SystemSettingsPanel),
  },
];
