/*
 * Renders two groups of tiles for a project's card, one to choose the icon and one to choose a
 * pair of colours. Both draw their tiles with the same button component, so each group previews
 * the other's choice: icons appear in the current colours, and colour pairs on the current icon.
 * The selection lives in the parent, which gets a press through `onChange` and passes the new
 * values down again.
 */
import {
  normalizeProjectCardIconColor,
  type ProjectCardMetadata,
} from "@orvanta/shared/project-card";
import { Shuffle } from "lucide-react";
import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { PROJECT_CARD_GLYPHS } from "../project-card/index.ts";
import styles from "./icon-editor.module.css";
import {
  PROJECT_CARD_COLOR_PAIR_PRESETS,
  PROJECT_CARD_ICON_OPTIONS,
  type ColorPair,
} from "./presets.ts";

type IconName = ProjectCardMetadata["icon"];

interface IconChoicesProps {
  icon: IconName;
  /**
   * May hold text that is still being typed, so it is normalized before it is compared or drawn.
   */
  colors: ColorPair;
  disabled: boolean;
}

/**
 * One tile for each option, in the order of the list; the one whose name equals `icon` is marked
 * as pressed.
 */
export function BuiltinIcons(props: IconChoicesProps & { onChange(icon: IconName): void }) {
  const { icon, colors, disabled, onChange } = props;
  const { t } = useTranslation("desktop");
  return (
    <PanelSection title={t("builtinIcons")}>
      <div role="group" aria-label={t("projectIcon")} className={styles.choices}>
        {PROJECT_CARD_ICON_OPTIONS.map(([name, label]) => (
          <Tile
            key={name}
            icon={name}
            colors={colors}
            title={label}
            aria-label={t("selectIcon", { label })}
            aria-pressed={name === icon}
            disabled={disabled}
            onClick={() => onChange(name)}
          />
        ))}
      </div>
    </PanelSection>
  );
}

interface PresetColorsProps extends IconChoicesProps {
  onChange(colors: ColorPair): void;
  /**
   * The new colours are picked by the caller; the button passes nothing along.
   */
  onRandomize(): void;
}

export function PresetColors(props: PresetColorsProps) {
  const { icon, colors, disabled, onChange, onRandomize } = props;
  const { t } = useTranslation("desktop");
  // The current colours are normalized but the preset's are not, so a preset has to be written in
  // normalized form to be recognized. Both colours must match: the right icon colour on another
  // background marks nothing, and neither does text that is no colour.
  const isChosen = (pair: ColorPair) =>
    normalizeProjectCardIconColor(colors.iconColor) === pair.iconColor &&
    normalizeProjectCardIconColor(colors.iconBackgroundColor) === pair.iconBackgroundColor;
  return (
    <PanelSection
      title={t("presetColors")}
      actions={
        <Button size="sm" variant="ghost" disabled={disabled} onClick={onRandomize}>
          <Shuffle />
          {t("randomizeColors")}
        </Button>
      }
    >
      <div role="group" aria-label={t("presetColors")} className={styles.choices}>
        {PROJECT_CARD_COLOR_PAIR_PRESETS.map(({ labelKey, ...pair }) => {
          // The label key serves as key and text here, while `pair` holds the rest of the preset
          // and is what `onChange` gets.
          const label = t(labelKey);
          return (
            <Tile
              key={labelKey}
              icon={icon}
              colors={pair}
              title={t("presetColorTitle", { label, ...pair })}
              aria-label={t("selectPresetColor", { label })}
              aria-pressed={isChosen(pair)}
              disabled={disabled}
              onClick={() => onChange(pair)}
            />
          );
        })}
      </div>
    </PanelSection>
  );
}

/**
 * Takes the attributes of a plain button as well, which is how the groups pass in the title,
 * pressed state and click handler.
 */
interface TileProps extends ComponentProps<"button"> {
  icon: IconName;
  colors: ColorPair;
}

/** A colour that is still being typed leaves that of the page. */
function Tile({ icon, colors, ...attributes }: TileProps) {
  // Needs a capital letter, since JSX would take a lowercase name for an HTML element.
  const Glyph = PROJECT_CARD_GLYPHS[icon];
  const style = {
    color: normalizeProjectCardIconColor(colors.iconColor),
    backgroundColor: normalizeProjectCardIconColor(colors.iconBackgroundColor),
  };
  // The order of the attributes counts: `className` and `style` come after the spread and so win
  // over what a caller passes, while `type` can be overridden.
  return (
    <button type="button" {...attributes} className={styles.tile} style={style}>
      <Glyph />
    </button>
  );
}
