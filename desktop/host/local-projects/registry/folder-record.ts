/** One workspace folder as it stands in the registry file. */
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import {
  generateProjectCardColorPair,
  normalizeProjectCardIconColor,
} from "@orvanta/shared/project-card";
import type { LocalWorkspaceFolderSummary } from "../types.ts";

export function normalizeLocalWorkspaceFolderSummary(
  value: unknown,
  id: string,
): LocalWorkspaceFolderSummary | undefined {
  if (!isRecord(value) || value.id !== id) return undefined;
  const { name, folderPath, dirty, importedAt, updatedAt, removedAt } = value;
  if (
    typeof name !== "string" ||
    name.trim() === "" ||
    typeof folderPath !== "string" ||
    typeof importedAt !== "string" ||
    typeof updatedAt !== "string"
  ) {
    return undefined;
  }
  const isRemoved = typeof removedAt === "string" && removedAt.trim() !== "";
  return {
    id,
    name: name.trim(),
    folderPath: path.resolve(folderPath),
    dirty: dirty === true,
    importedAt,
    updatedAt,
    ...(isRemoved && { removedAt }),
    appCard: normalizeColors(value.appCard),
    available: !isRemoved,
  };
}

function normalizeColors(value: unknown): LocalWorkspaceFolderSummary["appCard"] {
  const card = isRecord(value) ? value : {};
  // The same pair each time, so that a folder does not change its colours from one start to the next.
  const fallback = generateProjectCardColorPair(() => 0.25);
  return {
    iconColor: normalizeProjectCardIconColor(card.iconColor) ?? fallback.iconColor,
    iconBackgroundColor:
      normalizeProjectCardIconColor(card.iconBackgroundColor) ?? fallback.iconBackgroundColor,
  };
}
