/*
 * Shows a warning above the files when the selected project's configuration is invalid, and adds a
 * hint on how to mend it if the id is what is missing.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Alert } from "../../../kit/states/index.ts";
import { useDesktopStore } from "../../../store/index.ts";

/**
 * Looked for letter by letter in the message shown, so other wording there leaves out the hint.
 */
const MISSING_ID = 'package.json must include string "id"';

/** What is wrong with the project. Its files can be mended here all the same. */
export function ConfigurationWarning() {
  const { t } = useTranslation("desktop");
  const id = useDesktopStore((state) => state.selectedWorkflow);
  // Undefined as well when no project in the list has the selected id.
  const invalid = useDesktopStore(
    ({ workflows }) => workflows.find((project) => project.id === id)?.invalid,
  );
  if (!invalid?.message) return undefined;
  const message = translateOrvantaError(invalid);
  return (
    <Alert
      role="alert"
      tone="warning"
      title={t("workflowConfigInvalidEditable")}
      message={
        <>
          {message}
          {message.includes(MISSING_ID) && (
            <p>
              {t("fixSuggestionPrefix")} <code>package.json</code>
              {t("fixSuggestionAddId")} <code>{`"id": ${JSON.stringify(id)}`}</code>{" "}
              {t("fixSuggestionEnsureId")}
            </p>
          )}
        </>
      }
    />
  );
}
