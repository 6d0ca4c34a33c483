/*
 * Lets the user say whether a project is for any platform or for certain ones, and then which.
 * Where it can't be edited, a badge or the disabled checkboxes tell the same.
 */
import { WORKFLOW_PROJECT_PLATFORM_DEFINITIONS } from "@orvanta/shared/project-info";
import { useTranslation } from "react-i18next";
import { Field, SegmentedControl } from "../../kit/controls/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { isPlatformMissing, readPlatforms } from "./info-draft.ts";
import { KnownIds } from "./known-ids.tsx";
import styles from "./project-info-editor.module.css";
import type { InfoSectionProps } from "./section.ts";

/** Where the project is meant to be used. */
export function Platforms({ stored, draft, change, disabled, canEdit }: InfoSectionProps) {
  const { t } = useTranslation("desktop");
  // The switch passes on the mode alone, not the ticked platforms, so going to agnostic and back
  // before a save doesn't untick them.
  const { platformMode } = draft;
  // Judged by what would be stored, not by the ticks: with linux stored and unknown to the editor,
  // no tick is needed. The save button is disabled by the same check.
  const isMissing = isPlatformMissing(stored, draft);
  return (
    <Field
      label={t("projectPlatformSupport")}
      issue={isMissing ? t("selectAtLeastOneProjectPlatform") : undefined}
      isGroup
    >
      <div className={styles.platforms}>
        {canEdit && (
          <SegmentedControl
            ariaLabel={t("projectPlatformMode")}
            value={platformMode}
            disabled={disabled}
            onValueChange={(mode) => change({ platformMode: mode })}
            options={[
              { value: "agnostic", label: t("projectPlatformAgnostic") },
              { value: "specific", label: t("projectPlatformSpecific") },
            ]}
          />
        )}
        {!canEdit && platformMode === "agnostic" && <Badge>{t("projectPlatformAgnostic")}</Badge>}
        {platformMode === "specific" && (
          <KnownIds
            definitions={WORKFLOW_PROJECT_PLATFORM_DEFINITIONS}
            chosen={draft.platforms}
            onChange={(platforms) => change({ platforms })}
            disabled={disabled}
            stored={readPlatforms(stored.platformSupport)}
            othersLabel={t("extendedProjectPlatforms")}
          />
        )}
      </div>
    </Field>
  );
}
