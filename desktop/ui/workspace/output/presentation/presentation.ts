import type { LucideIcon } from "lucide-react";
import { normalizeSummaryText, type ActivityStatus } from "./record-readers.ts";

/** One entry of a list, such as a task or a file. */
export interface OpenCodeListEntry {
  label: string;
  status?: ActivityStatus | "pending" | "cleared";
  meta?: string;
}

export type OpenCodeOutputSection =
  | { type: "value"; label: string; value: unknown; tone?: "error" }
  | { type: "list"; label: string; items: OpenCodeListEntry[] };

export interface OpenCodeOutputPresentation {
  Icon: LucideIcon;
  /** What sort of activity it is. */
  kind: string;
  status: ActivityStatus;
  title: string;
  sections: OpenCodeOutputSection[];
  /** Whether there is something to open. */
  expandable: boolean;
  /** Stands where there are no sections. */
  emptyText?: string;
}

export function presentation(
  Icon: LucideIcon,
  kind: string,
  status: ActivityStatus,
  title: string,
  sections: OpenCodeOutputSection[] = [],
  expandable = false,
  emptyText?: string,
): OpenCodeOutputPresentation {
  return {
    Icon,
    kind,
    status,
    title: normalizeSummaryText(title),
    sections,
    expandable,
    ...(emptyText !== undefined && { emptyText }),
  };
}

export function valueSection(label: string, value: unknown, tone?: "error"): OpenCodeOutputSection {
  return { type: "value", label, value, ...(tone && { tone }) };
}

export function listSection(label: string, items: OpenCodeListEntry[]): OpenCodeOutputSection {
  return { type: "list", label, items };
}
