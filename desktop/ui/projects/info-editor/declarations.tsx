/*
 * Offers the known declarations as checkboxes on the draft. The stored ids are passed as well,
 * because the draft leaves out those that the editor doesn't know. Ticking multilingual or
 * multiplatform makes the editor show a further section.
 */
import { WORKFLOW_PROJECT_DECLARATION_DEFINITIONS } from "@orvanta/shared/project-info";
import { useTranslation } from "react-i18next";
import { Field } from "../../kit/controls/index.ts";
import { KnownIds } from "./known-ids.tsx";
import type { InfoSectionProps } from "./section.ts";

/** What the project promises its users. */
export function Declarations({ stored, draft, change, disabled }: InfoSectionProps) {
  const { t } = useTranslation("desktop");
  return (
    <Field label={t("projectDeclarations")} isGroup>
      <KnownIds
        definitions={WORKFLOW_PROJECT_DECLARATION_DEFINITIONS}
        chosen={draft.declarations}
        onChange={(declarations) => change({ declarations })}
        disabled={disabled}
        stored={stored.declarations}
        othersLabel={t("extendedProjectDeclarations")}
      />
    </Field>
  );
}
