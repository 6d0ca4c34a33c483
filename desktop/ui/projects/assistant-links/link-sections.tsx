/*
 * Renders the parts of the links dialog: warnings, links that follow from a board's files, and
 * links that the user ticks. Projects and folders are read from the store, while the selection,
 * the search text and the warnings come from the caller. Names and the list of candidates are
 * worked out by the helpers in link-targets, and both link lists share one section layout. Nothing
 * is saved here: a tick is passed up, and the new selection comes back as props.
 */
import type { DeveloperAssistantLinkWarning } from "@orvanta/shared/developer-assistant";
import { Folder, Link2, TriangleAlert, Workflow } from "lucide-react";
import { useId, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Badge } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { ProjectIdentity } from "../project-card/index.ts";
import {
  findName,
  listManualTargets,
  isFound,
  readTargetId,
  type LinkSelection,
  type LinkTarget,
} from "./link-targets.ts";
import styles from "./links-dialog.module.css";
import { ManualTargetRow } from "./manual-target-row.tsx";
import { formatWorkspaceWarning } from "./warning-texts.ts";

/** Links that can't be followed. */
export function LinkWarnings({ warnings }: { warnings: DeveloperAssistantLinkWarning[] }) {
  const projects = useDesktopStore((state) => state.localProjects);
  const folders = useDesktopStore((state) => state.localWorkspaceFolders);
  // Stands below the store hooks, because React needs the same hooks to run on each render.
  if (warnings.length === 0) return undefined;

  function readTargetName({ target, source }: DeveloperAssistantLinkWarning): string {
    // A warning without a target is named after its source.
    const named = target ?? source;
    // The kind decides which list is searched. What isn't in it any more is shown by its id.
    return findName(readTargetId(named), named.kind === "project" ? projects : folders);
  }

  return (
    <ul className={styles.warnings}>
      {warnings.map((warning, place) => (
        <li key={place}>
          <TriangleAlert />
          {formatWorkspaceWarning(warning, readTargetName(warning))}
        </li>
      ))}
    </ul>
  );
}

/** A board reads the data of these projects. That is said in the board's own files. */
export function AutomaticLinks({ ids, search }: { ids: string[]; search: string }) {
  const { t } = useTranslation("desktop");
  const projects = useDesktopStore((state) => state.localProjects);
  // The names are looked up before the filter, so that the search can match them as well as the
  // ids. The count of this section follows the search, unlike that of the manual links.
  const listed = ids
    .map((id) => ({ id, name: findName(id, projects) }))
    .filter((project) => isFound(project, search));
  return (
    <Section
      title={t("assistantAutomaticLinks")}
      count={listed.length}
      emptyText={t("assistantNoAutomaticLinks")}
    >
      {listed.map(({ id, name }) => (
        <li key={id} className={styles.row}>
          <Link2 />
          <ProjectIdentity name={name} projectId={id} />
          <Badge>{t("assistantLinkAutomatic")}</Badge>
        </li>
      ))}
    </Section>
  );
}

interface ManualLinksProps {
  project: LocalProjectSummary;
  selection: LinkSelection;
  warnings: DeveloperAssistantLinkWarning[];
  search: string;
  disabled: boolean;
  /**
   * Reports the wish; the row keeps showing what the selection says until the caller changes it.
   */
  onTick(target: LinkTarget, isTicked: boolean): void;
}

export function ManualLinks(props: ManualLinksProps) {
  const { project, selection, warnings, search, disabled, onTick } = props;
  const { t } = useTranslation("desktop");
  const projects = useDesktopStore((state) => state.localProjects);
  const folders = useDesktopStore((state) => state.localWorkspaceFolders);
  // Made from the whole selection before the search is applied. A target that can't be reached is
  // listed because it is ticked, so it leaves the list once it is unticked and can't be ticked
  // again from here.
  const targets = listManualTargets({ project, projects, folders, warnings }, selection);
  const { projectIds, folderIds } = selection;
  return (
    <Section
      title={t("assistantManualLinks")}
      // However few of them the search leaves.
      count={projectIds.size + folderIds.size}
      emptyText={t("assistantNoManualCandidates")}
    >
      {targets
        .filter((target) => isFound(target, search))
        .map((target) => {
          // Projects and folders have separate id sets, and the same id may occur in both. That is
          // why the kind goes into the key and also picks the set that is asked for the tick.
          const { kind, id, name, isUnavailable } = target;
          return (
            <li key={`${kind}:${id}`}>
              <ManualTargetRow
                checked={(kind === "project" ? projectIds : folderIds).has(id)}
                disabled={disabled}
                icon={kind === "project" ? <Workflow /> : <Folder />}
                name={name}
                targetId={id}
                unavailableLabel={isUnavailable ? t("assistantLinkUnavailable") : undefined}
                onCheckedChange={(isTicked) => onTick(target, isTicked)}
              />
            </li>
          );
        })}
    </Section>
  );
}

interface SectionProps {
  title: string;
  count: number;
  emptyText: string;
  /**
   * An array and not just any node, since its length decides between the list and the empty text.
   * The empty text therefore also appears when a search leaves nothing.
   */
  children: ReactNode[];
}

function Section({ title, count, emptyText, children }: SectionProps) {
  // The sections share this component, so a fixed id would occur twice in the page and tie both to
  // one heading.
  const headingId = useId();
  return (
    <section aria-labelledby={headingId}>
      <h3 id={headingId} className={styles.heading}>
        {title} <Badge>{count}</Badge>
      </h3>
      {children.length > 0 ? (
        <ul className={styles.list}>{children}</ul>
      ) : (
        <p className={styles.empty}>{emptyText}</p>
      )}
    </section>
  );
}
