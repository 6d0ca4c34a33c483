/*
 * Edits the names of a project in the languages of NAME_LOCALES, or shows them as text where it
 * can't be edited. A name left blank is allowed here and is dropped when the info to store is
 * made.
 */
import { useTranslation } from "react-i18next";
import { Field, Input } from "../../kit/controls/index.ts";
import { NAME_LOCALES } from "./info-draft.ts";
import styles from "./project-info-editor.module.css";
import type { InfoSectionProps } from "./section.ts";
import { StaticInfoText } from "./static-info-text.tsx";

/**
 * Needs a key for each of NAME_LOCALES; a language added there without a label here fails the type
 * check.
 */
const LABELS = { "zh-CN": "projectNameZhCN", en: "projectNameEn" } as const;

export function LocalizedNames({ draft, change, disabled, canEdit }: InfoSectionProps) {
  const { t } = useTranslation("desktop");
  // Each change passes the whole record with one entry replaced, so the other name isn't lost.
  const { localizedNames } = draft;
  return (
    <Field label={t("localizedProjectNames")} isGroup>
      <div className={styles.names}>
        {NAME_LOCALES.map((locale) => (
          <Field key={locale} label={t(LABELS[locale])} isGroup={!canEdit}>
            {canEdit ? (
              <Input
                lang={locale}
                value={localizedNames[locale]}
                placeholder={t("optionalProjectNamePlaceholder")}
                disabled={disabled}
                onChange={({ target }) =>
                  change({ localizedNames: { ...localizedNames, [locale]: target.value } })
                }
              />
            ) : (
              <StaticInfoText value={localizedNames[locale] || t("notSet")} />
            )}
          </Field>
        ))}
      </div>
    </Field>
  );
}
