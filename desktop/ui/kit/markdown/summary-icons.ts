import {
  CircleCheck,
  CircleX,
  ClipboardList,
  Code,
  Info,
  Quote,
  StickyNote,
  TriangleAlert,
  type LucideIcon,
} from "lucide-react";

/** A text can't hold an icon, so workflows write these. */
const SUMMARY_ICONS: Record<string, LucideIcon> = {
  "[i]": Info,
  "[ok]": CircleCheck,
  "[!]": TriangleAlert,
  "[x]": CircleX,
  "[note]": StickyNote,
  "[code]": Code,
  "[list]": ClipboardList,
  "[quote]": Quote,
};

interface SummaryIcon {
  Icon?: LucideIcon;
  title: string;
}

/** The icon that is named, or else the one with which the summary begins. */
export function resolveDetailsSummaryIcon(icon: string | undefined, summary: string): SummaryIcon {
  if (icon && Object.hasOwn(SUMMARY_ICONS, icon)) {
    return { Icon: SUMMARY_ICONS[icon], title: summary };
  }
  const [token = ""] = summary.split(/\s/, 1);
  if (!Object.hasOwn(SUMMARY_ICONS, token)) return { title: summary };
  return { Icon: SUMMARY_ICONS[token], title: summary.slice(token.length).trim() || "Details" };
}
