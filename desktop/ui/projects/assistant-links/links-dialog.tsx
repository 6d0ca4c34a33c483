/*
 * Shows a project's links to other projects and folders in a modal dialog, where the user can
 * search them, tick the manual ones and save. The links, ticks, error and busy state come from
 * `useAssistantLinks`; the dialog itself keeps just the search text and passes it to the automatic
 * and manual sections. A tick goes back to the hook through `state.tick`, so the direct count
 * follows the ticks at once, while the recursive and warning counts stay at the host's last
 * answer. Saving closes the dialog when the hook answers true.
 */
import { Check, Link2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Button, SearchField } from "../../kit/controls/index.ts";
import { DialogDescription } from "../../kit/overlays/index.ts";
import { Alert, Badge, LoadingState } from "../../kit/states/index.ts";
import { ModalShell } from "../dialog-frame/index.ts";
import { countDirectLinks } from "./link-targets.ts";
import { AutomaticLinks, LinkWarnings, ManualLinks } from "./link-sections.tsx";
import styles from "./links-dialog.module.css";
import { useAssistantLinks } from "./use-assistant-links.ts";

interface LinksDialogProps {
  project: LocalProjectSummary;
  onClose(): void;
}

/** Is open for as long as it is mounted. */
export function LinksDialog({ project, onClose }: LinksDialogProps) {
  const { t } = useTranslation("desktop");
  const [search, setSearch] = useState("");
  const state = useAssistantLinks(project);
  const { links, selection, error, isLoading, isSaving } = state;
  const isBusy = isLoading || isSaving;
  const searchRef = useRef<HTMLInputElement>(null);
  // The search field is disabled while loading, and a disabled input can't take the focus, so this
  // waits until `isLoading` is false. It runs again after a retry, but not after a save. The `!`
  // holds because the field is rendered during loading too.
  useEffect(() => {
    if (!isLoading) searchRef.current!.focus();
  }, [isLoading]);
  // A failed save sets `error` as well, but then `links` from the earlier answer are still there,
  // so the user can try to save again. Without any `links`, Save is disabled and the alert offers
  // a retry.
  const isFailed = error !== undefined && !links;
  // Both are empty until the host has answered. The recursive badge leaves one root out and stops
  // at zero: four roots show 3, and an empty list shows 0, not -1.
  const { accessibleRoots = [], warnings = [] } = links ?? {};

  // When saving fails, `state.save` answers false and the dialog stays open with the ticks and the
  // error.
  async function save(): Promise<void> {
    if (!isBusy && (await state.save())) onClose();
  }

  return (
    <ModalShell
      width="640px"
      icon={<Link2 />}
      title={t("assistantLinksDialogTitle")}
      isBusy={isSaving}
      onClose={onClose}
      footer={
        <>
          <Button disabled={isSaving} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button
            variant="primary"
            disabled={isLoading || isFailed}
            isBusy={isSaving}
            onClick={() => void save()}
          >
            {!isSaving && <Check />}
            {t(isSaving ? "saving" : "save")}
          </Button>
        </>
      }
    >
      <DialogDescription hidden>{t("assistantLinksDialogDescription")}</DialogDescription>
      <div role="status" className={styles.counts}>
        <Badge>
          {t("assistantLinksDirectCount", { count: countDirectLinks(links, selection) })}
        </Badge>
        <Badge variant="accent">
          {t("assistantLinksRecursiveCount", { count: Math.max(0, accessibleRoots.length - 1) })}
        </Badge>
        {warnings.length > 0 && (
          <Badge variant="warning">
            {t("assistantLinksWarningCount", { count: warnings.length })}
          </Badge>
        )}
      </div>
      <SearchField
        ref={searchRef}
        value={search}
        aria-label={t("assistantLinkSearchPlaceholder")}
        placeholder={t("assistantLinkSearchPlaceholder")}
        disabled={isBusy}
        onChange={({ target }) => setSearch(target.value)}
      />
      {isLoading ? (
        <LoadingState title={t("assistantLinksLoading")} />
      ) : (
        <>
          {error !== undefined && (
            <Alert message={error}>
              {!links && (
                <Button size="sm" onClick={state.load}>
                  {t("retry")}
                </Button>
              )}
            </Alert>
          )}
          <LinkWarnings warnings={warnings} />
          <AutomaticLinks ids={links?.directAutomaticProjectIds ?? []} search={search} />
          <ManualLinks
            project={project}
            selection={selection}
            warnings={warnings}
            search={search}
            disabled={isSaving}
            onTick={state.tick}
          />
        </>
      )}
    </ModalShell>
  );
}
