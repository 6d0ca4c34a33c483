import {
  DEFAULT_PROJECT_CARD_ICON_COLOR,
  normalizeProjectCardIconUrl,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { Workflow } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useServerImage } from "../../store/index.ts";
import { PROJECT_CARD_GLYPHS } from "./glyphs.ts";
import styles from "./project-app-card-icon.module.css";

interface ProjectAppCardIconProps {
  appCard: ProjectCardMetadata;
  /** An image in place of the card's own; null shows the icon whatever the card holds. */
  iconUrl?: string | null;
  /** Empty where it stands beside the name. */
  projectName: string;
  size?: "xs" | "sm" | "md" | "lg";
}

/** A project's image, or its icon on its colour. */
export function ProjectAppCardIcon(props: ProjectAppCardIconProps) {
  const { appCard, iconUrl = appCard.iconUrl, projectName, size = "md" } = props;
  const url = iconUrl?.startsWith("blob:") ? iconUrl : normalizeProjectCardIconUrl(iconUrl);
  const Glyph = PROJECT_CARD_GLYPHS[appCard.icon] ?? Workflow;
  const colors = {
    color: appCard.iconColor ?? DEFAULT_PROJECT_CARD_ICON_COLOR,
    backgroundColor: appCard.iconBackgroundColor,
  };
  return (
    <span className={styles.tile} data-size={size} style={colors}>
      {url ? <CardImage url={url} projectName={projectName} glyph={<Glyph />} /> : <Glyph />}
    </span>
  );
}

interface CardImageProps {
  url: string;
  projectName: string;
  /** Stands there until the image can be shown. */
  glyph: ReactNode;
}

function CardImage({ url, projectName, glyph }: CardImageProps) {
  const { t } = useTranslation("desktop");
  const src = useServerImage(url);
  const alt = projectName && t("iconPreviewAlt", { name: projectName });
  return src ? <img src={src} loading="lazy" alt={alt} /> : glyph;
}
