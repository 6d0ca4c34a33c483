/*
 * Renders two radio groups, one for the theme and one for the language, from the lists of choices.
 * It stores no selection: a press goes to the callback in the props, and the mark moves when the
 * owner passes the new preference back. The theme choices carry a preview, the language choices
 * text alone.
 */
import type { LocalePreference } from "@orvanta/shared/i18n";
import { Check } from "lucide-react";
import { useTranslation } from "react-i18next";
import { PanelSection } from "../../kit/sheets/index.ts";
import type { ResolvedTheme, ThemePreference } from "../../kit/theme/index.ts";
import { LOCALE_OPTIONS, THEME_OPTIONS, type AppearanceChoice } from "./choices.ts";
import { ThemePreview } from "./theme-preview.tsx";
import styles from "./theme-settings-panel.module.css";

export interface ThemeSettingsPanelProps {
  /** What is shown now, whoever chose it. */
  resolvedTheme: ResolvedTheme;
  /**
   * May be "system", in which case no choice is marked light or dark although the resolved theme
   * is one of them.
   */
  themePreference: ThemePreference;
  localePreference: LocalePreference;
  onThemePreferenceChange: (preference: ThemePreference) => void;
  onLocalePreferenceChange: (preference: LocalePreference) => void;
}

/** In which colours and in which language the application speaks. Both change at once. */
export function ThemeSettingsPanel(props: ThemeSettingsPanelProps) {
  const { t } = useTranslation("desktop");
  // Names the theme in effect, not the preference: with "system" chosen on a dark desktop the
  // description says the dark word.
  const theme = t(props.resolvedTheme === "dark" ? "themeDarkWord" : "themeLightWord");
  return (
    <>
      <PanelSection
        title={t("appearanceTitle")}
        isTitleRepeated
        description={t("appearanceDescription", { theme })}
      >
        <div role="radiogroup" aria-label={t("selectDesktopTheme")} className={styles.themes}>
          {THEME_OPTIONS.map((choice) => (
            <Choice
              key={choice.value}
              group="theme"
              choice={choice}
              isChosen={choice.value === props.themePreference}
              onChoose={props.onThemePreferenceChange}
            >
              <ThemePreview theme={choice.value} />
            </Choice>
          ))}
        </div>
      </PanelSection>
      <PanelSection title={t("localeTitle")} description={t("localeDescription")}>
        <div role="radiogroup" aria-label={t("selectDesktopLocale")} className={styles.locales}>
          {LOCALE_OPTIONS.map((choice) => (
            <Choice
              key={choice.value}
              group="locale"
              choice={choice}
              isChosen={choice.value === props.localePreference}
              onChoose={props.onLocalePreferenceChange}
            />
          ))}
        </div>
      </PanelSection>
    </>
  );
}

interface ChoiceProps<Value> {
  /**
   * Becomes the name of the radio inputs. The browser joins inputs of one name into a set, so the
   * two groups need different ones.
   */
  group: string;
  choice: AppearanceChoice<Value>;
  isChosen: boolean;
  onChoose: (value: Value) => void;
  children?: React.ReactNode;
}

/**
 * Value ties the choice to its callback, so a language can't be passed to the theme's handler. The
 * label wraps the input, which makes the text and the preview pressable too.
 */
function Choice<Value>({ group, choice, isChosen, onChoose, children }: ChoiceProps<Value>) {
  const { t } = useTranslation("desktop");
  return (
    <label className={styles.choice}>
      <input type="radio" name={group} checked={isChosen} onChange={() => onChoose(choice.value)} />
      {children}
      <span className={styles.text}>
        <strong>{t(choice.label)}</strong>
        <small>{t(choice.detail)}</small>
      </span>
      {isChosen && <Check />}
    </label>
  );
}
