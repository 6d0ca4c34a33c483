import {
  DEFAULT_PROJECT_CARD_ICON_COLOR,
  normalizeProjectCardIconUrl,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { Workflow } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useServerImage } from "../../store/index.ts";
import { PROJECT_CARD_GLYPHS } from "./glyphs.ts";
import styles from "./project-app-card-icon.module.css";

interface ProjectAppCardIconProps {
  appCard: ProjectCardMetadata;
  /** An image in place of the card's own; null shows the icon whatever the card holds. */
  iconUrl?: string | null;
  projectName: string;
  size?: "sm" | "md" | "lg";
}

/** A project's image, or its icon on its colour. */
export function ProjectAppCardIcon({
  appCard,
  iconUrl = appCard.iconUrl,
  projectName,
  size = "md",
}: ProjectAppCardIconProps) {
  const { t } = useTranslation("desktop");
  const imageUrl = useServerImage(
    iconUrl?.startsWith("blob:") ? iconUrl : normalizeProjectCardIconUrl(iconUrl),
  );
  const Glyph = PROJECT_CARD_GLYPHS[appCard.icon] ?? Workflow;
  const colors = {
    color: appCard.iconColor ?? DEFAULT_PROJECT_CARD_ICON_COLOR,
    backgroundColor: appCard.iconBackgroundColor,
  };
  return (
    <span className={styles.tile} data-size={size} style={colors}>
      {imageUrl ? (
        <img src={imageUrl} alt={t("iconPreviewAlt", { name: projectName })} />
      ) : (
        <Glyph />
      )}
    </span>
  );
}
