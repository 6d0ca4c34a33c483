/*
 * Draws a folder icon on a tile in the card's colours and leaves the size to the style sheet
 * through a data attribute.
 */
import { Folder } from "lucide-react";
import type { LocalWorkspaceFolderSummary } from "../../../host/local-projects/types.ts";
import styles from "./project-app-card-icon.module.css";

interface FolderCardIconProps {
  /**
   * Taken from the folder summary, so the two types cannot drift apart.
   */
  appCard: LocalWorkspaceFolderSummary["appCard"];
  size?: "xs" | "sm" | "md";
}

/** The same badge for a folder that is no project. */
export function FolderCardIcon({ appCard, size = "md" }: FolderCardIconProps) {
  const colors = { color: appCard.iconColor, backgroundColor: appCard.iconBackgroundColor };
  return (
    <span className={styles.tile} data-size={size} style={colors}>
      <Folder />
    </span>
  );
}
