/*
 * Renders a warning that lists the dependencies a project's download left out, each with its
 * reason and, where a URL is given, a button to ask for permission. The component first narrows
 * the skipped entries to those that were meant to be included, then turns each reason code into a
 * translated text.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { ExternalLink } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { Alert } from "../../kit/states/index.ts";
import type { SkippedProjectDependency } from "../../server/index.ts";
import styles from "./localize.module.css";

/** The projects that should have come, too. What lies outside of a project by design is not missed. */
export function MissingDependencies({ skipped }: { skipped: readonly SkippedProjectDependency[] }) {
  const { t } = useTranslation("desktop");
  // Prefix for the ids of the names below. A button's `objectId` repeats the id of the name in its
  // row, and the prefix keeps two mounted lists apart.
  const id = useId();
  // If this leaves nothing, the alert still appears, with an empty list.
  const missing = skipped.filter(({ dependency }) => dependency.delivery === "included");
  return (
    <Alert
      tone="warning"
      message={
        <>
          {t("dependencyDownloadIncomplete")}
          <ul className={styles.missing}>
            {missing.map(({ dependency: { sourceId }, reason, requestUrl }, place) => (
              <li key={sourceId}>
                <code id={`${id}-${place}`}>{sourceId}</code>
                <span>{formatSkippedDependencyReason(reason)}</span>
                {requestUrl && (
                  <Button
                    size="sm"
                    objectId={`${id}-${place}`}
                    onClick={() => window.open(requestUrl, "_blank", "noopener,noreferrer")}
                  >
                    <ExternalLink />
                    {t("requestPermission")}
                  </Button>
                )}
              </li>
            ))}
          </ul>
        </>
      }
    />
  );
}

/**
 * An absent or unknown reason falls through to the general text, so a new code needs a line here
 * to be told apart.
 */
function formatSkippedDependencyReason(reason: string | undefined): string {
  if (reason === "permission_required") return translateDesktop("sourceDownloadPermissionRequired");
  if (reason === "source_unavailable") return translateDesktop("exactVersionSourceUnavailable");
  return translateDesktop("externalDependency");
}
