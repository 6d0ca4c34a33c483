import type { MessageKey } from "@orvanta/shared/i18n";
import { Palette, UserRound, type LucideIcon } from "lucide-react";
import type { ComponentType } from "react";
import { ProfileSettingsPanel, type ProfileSettingsPanelProps } from "./account/index.ts";
import { ThemeSettingsPanel, type ThemeSettingsPanelProps } from "./appearance/index.ts";

export type SettingsSectionId = "profile" | "appearance" | "builtin" | "ai" | "system";

/** What the page hands to the section in sight; each takes what it needs. */
type SettingsPanelProps = ProfileSettingsPanelProps & ThemeSettingsPanelProps;

interface SettingsSection {
  id: SettingsSectionId;
  label: MessageKey<"desktop">;
  icon: LucideIcon;
  Panel: ComponentType<SettingsPanelProps>;
}

/** In the order of the navigation. A section is offered as soon as it stands here. */
export const SETTINGS_SECTIONS: readonly [SettingsSection, ...SettingsSection[]] = [
  {
    id: "profile",
    label: "settingsSectionProfile",
    icon: UserRound,
    Panel: ProfileSettingsPanel,
  },
  {
    id: "appearance",
    label: "settingsSectionAppearance",
    icon: Palette,
    Panel: ThemeSettingsPanel,
  },
];
