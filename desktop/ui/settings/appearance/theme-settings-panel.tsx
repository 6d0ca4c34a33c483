import type { LocalePreference } from "@orvanta/shared/i18n";
import { Check } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ResolvedTheme, ThemePreference } from "../../kit/theme/index.ts";
import { LOCALE_OPTIONS, THEME_OPTIONS, type AppearanceChoice } from "./choices.ts";
import { ThemePreview } from "./theme-preview.tsx";
import styles from "./theme-settings-panel.module.css";

export interface ThemeSettingsPanelProps {
  /** What is shown now, whoever chose it. */
  resolvedTheme: ResolvedTheme;
  themePreference: ThemePreference;
  localePreference: LocalePreference;
  onThemePreferenceChange: (preference: ThemePreference) => void;
  onLocalePreferenceChange: (preference: LocalePreference) => void;
}

/** In which colours and in which language the application speaks. Both change at once. */
export function ThemeSettingsPanel(props: ThemeSettingsPanelProps) {
  const { t } = useTranslation("desktop");
  const theme = t(props.resolvedTheme === "dark" ? "themeDarkWord" : "themeLightWord");
  return (
    <>
      <section>
        {/* The page's bar says what this is about already. */}
        <h2 className={styles.unseen}>{t("appearanceTitle")}</h2>
        <p className={styles.description}>{t("appearanceDescription", { theme })}</p>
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
      </section>
      <section>
        <h2 className={styles.title}>{t("localeTitle")}</h2>
        <p className={styles.description}>{t("localeDescription")}</p>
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
      </section>
    </>
  );
}

interface ChoiceProps<Value> {
  group: string;
  choice: AppearanceChoice<Value>;
  isChosen: boolean;
  onChoose: (value: Value) => void;
  children?: React.ReactNode;
}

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
      {isChosen && <Check aria-hidden />}
    </label>
  );
}
