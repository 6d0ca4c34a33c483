import type { MessageKey } from "@orvanta/shared/i18n";
import { Bot, PackageCheck, Palette, Settings, UserRound, type LucideIcon } from "lucide-react";
import { lazy, type ComponentType } from "react";
import type { ThemeSettingsPanelProps } from "./appearance/index.ts";
import type { ProfileSettingsPanelProps } from "./profile/index.ts";

export type SettingsSectionId = "profile" | "appearance" | "builtin" | "ai" | "system";

/** What the page hands to the section in sight; each takes what it needs. */
type SettingsPanelProps = ProfileSettingsPanelProps & ThemeSettingsPanelProps;

interface SettingsSection {
  id: SettingsSectionId;
  label: MessageKey<"desktop">;
  icon: LucideIcon;
  Panel: Panel;
}

type Panel = ComponentType<SettingsPanelProps>;

const latePanels: (() => Promise<Panel>)[] = [];

function late(load: () => Promise<Panel>): Panel {
  latePanels.push(load);
  return lazy(async () => ({ default: await load() }));
}

/** Called when there is nothing better to do: then every section opens at once. */
export async function loadSettingsSections(): Promise<void> {
  // One that can't be loaded is asked for again when it is to be shown.
  await Promise.allSettled(latePanels.map((load) => load()));
}

/** In the order of the navigation. Each is loaded when it is first shown. */
export const SETTINGS_SECTIONS: readonly [SettingsSection, ...SettingsSection[]] = [
  {
    id: "profile",
    label: "settingsSectionProfile",
    icon: UserRound,
    Panel: late(async () => (await import("./profile/index.ts")).ProfileSettingsPanel),
  },
  {
    id: "appearance",
    label: "settingsSectionAppearance",
    icon: Palette,
    Panel: late(async () => (await import("./appearance/index.ts")).ThemeSettingsPanel),
  },
  {
    id: "builtin",
    label: "settingsSectionBuiltin",
    icon: PackageCheck,
    Panel: late(async () => (await import("./builtin-projects/index.ts")).BuiltinProjectsPanel),
  },
  {
    id: "ai",
    label: "settingsSectionAi",
    icon: Bot,
    Panel: late(async () => (await import("./ai/index.ts")).SystemAiSettingsPanel),
  },
  {
    id: "system",
    label: "settingsSectionSystem",
    icon: Settings,
    Panel: late(async () => (await import("./system/index.ts")).SystemSettingsPanel),
  },
];
