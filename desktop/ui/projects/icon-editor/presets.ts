/*
 * Holds the fixed choices of the icon editor: icon ids with their labels, and ready pairs of
 * colours with the keys of their names.
 */
import type { MessageKey } from "@orvanta/shared/i18n";
import type { ProjectCardMetadata } from "@orvanta/shared/project-card";

/** Told as tooltips in every language. */
export const PROJECT_CARD_ICON_OPTIONS: [ProjectCardMetadata["icon"], label: string][] = [
  ["workflow", "Workflow"],
  ["message-circle", "Conversation"],
  ["bot", "Bot"],
  ["code", "Code"],
  ["git-branch", "Branch"],
  ["boxes", "Boxes"],
  ["zap", "Automation"],
  ["database", "Data"],
  ["file-text", "Document"],
  ["cpu", "Runtime"],
  ["brain", "Reasoning"],
];

/**
 * Taken from the metadata of the card, so the types of the two colours can't drift apart from it.
 */
export type ColorPair = Pick<ProjectCardMetadata, "iconColor" | "iconBackgroundColor">;

/**
 * Each preset sets both colours, since they belong together: amber, mist and cyan put a dark icon
 * on a light ground, the others a light icon on a darker one.
 */
export const PROJECT_CARD_COLOR_PAIR_PRESETS: (ColorPair & { labelKey: MessageKey<"desktop"> })[] =
  [
    { labelKey: "colorBlue", iconColor: "#ffffff", iconBackgroundColor: "#2563eb" },
    { labelKey: "colorTeal", iconColor: "#ffffff", iconBackgroundColor: "#0f766e" },
    { labelKey: "colorViolet", iconColor: "#ffffff", iconBackgroundColor: "#7c3aed" },
    { labelKey: "colorAmber", iconColor: "#451a03", iconBackgroundColor: "#fbbf24" },
    { labelKey: "colorRed", iconColor: "#ffffff", iconBackgroundColor: "#dc2626" },
    { labelKey: "colorMist", iconColor: "#172033", iconBackgroundColor: "#e2e8f0" },
    { labelKey: "colorInk", iconColor: "#f8fafc", iconBackgroundColor: "#111827" },
    { labelKey: "colorCyan", iconColor: "#083344", iconBackgroundColor: "#67e8f9" },
  ];
