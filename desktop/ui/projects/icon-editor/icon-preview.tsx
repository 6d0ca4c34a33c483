/*
 * Shows the icon large with the values being edited, and beside it the contrast of its two
 * colours. Both parts read the same appCard, so an image changes the icon but not the contrast
 * that is told.
 */
import {
  getProjectCardColorContrastRatio,
  MIN_PROJECT_CARD_ICON_CONTRAST,
  normalizeProjectCardIconColor,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { useTranslation } from "react-i18next";
import { Badge } from "../../kit/states/index.ts";
import { ProjectAppCardIcon } from "../project-card/index.ts";
import styles from "./icon-editor.module.css";

interface IconPreviewProps {
  appCard: ProjectCardMetadata;
  /**
   * The icon editor passes null for a removed image, and undefined where it has no address of a
   * local one.
   */
  iconUrl?: string | null;
  projectName: string;
}

/** The icon as it is now, and whether it can be read. */
export function IconPreview(props: IconPreviewProps) {
  const { t } = useTranslation("desktop");
  return (
    <div className={styles.preview}>
      <ProjectAppCardIcon {...props} size="lg" />
      <div>
        <strong>{t("livePreview")}</strong>
        <Contrast {...props.appCard} />
      </div>
    </div>
  );
}

function Contrast({ iconColor, iconBackgroundColor }: ProjectCardMetadata) {
  const { t } = useTranslation("desktop");
  const color = normalizeProjectCardIconColor(iconColor);
  const background = normalizeProjectCardIconColor(iconBackgroundColor);
  // Typed colours can be incomplete, and a ratio needs two valid ones, so this comes first.
  if (!color || !background) return <Badge variant="error">{t("invalidColorFormat")}</Badge>;
  const ratio = getProjectCardColorContrastRatio(color, background);
  // Compared unrounded, so a ratio just below the minimum can be shown as equal to it and still
  // warn. A low ratio doesn't stop the editor from applying the colours.
  const isLegible = ratio >= MIN_PROJECT_CARD_ICON_CONTRAST;
  return (
    <p>
      <Badge variant={isLegible ? "success" : "warning"}>
        {t("contrastRatio", { ratio: ratio.toFixed(2) })}
      </Badge>
      {t(isLegible ? "contrastPassing" : "contrastSuggestion")}
    </p>
  );
}
