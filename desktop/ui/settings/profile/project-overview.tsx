/*
 * Shows how many projects there are, in one card for local and one for cloud projects. The
 * overview reads both lists from the store and hands each to a card, which does the counting and
 * draws a total and a row for each type definition. An absent list differs from an empty one: the
 * first gives a dash and a request to sign in, the second gives zeros.
 */
import {
  WORKFLOW_PROJECT_TYPE_DEFINITIONS,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";
import { Cloud, Laptop } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { PanelSection } from "../../kit/sheets/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { SettingCard } from "../setting-rows.tsx";
import styles from "./project-overview.module.css";

/** How many projects of each type there are, here and on the server. */
export function ProjectOverview({ isSignedIn }: { isSignedIn: boolean }) {
  const { t } = useTranslation("desktop");
  // Only projects whose homeVisible is exactly false are left out below; one where it is undefined
  // still counts. The filter makes a new array on each run, so it stays outside the selector,
  // where a store comparing by identity would take each result for a change.
  const localProjects = useDesktopStore((state) => state.localProjects);
  // Passed on only while signed in, so a list still held in the store is not shown to somebody who
  // is signed out.
  const serverProjects = useDesktopStore((state) => state.serverWorkflows);
  return (
    <PanelSection title={t("projectOverview")} description={t("projectOverviewDescription")}>
      <div className={styles.overview}>
        <ProjectStatisticsCard
          icon={<Laptop />}
          title={t("localProjects")}
          description={t("localProjectStatisticsDescription")}
          projects={localProjects.filter(({ homeVisible }) => homeVisible !== false)}
        />
        <ProjectStatisticsCard
          icon={<Cloud />}
          title={t("cloudProjects")}
          description={t("cloudProjectStatisticsDescription")}
          projects={isSignedIn ? serverProjects : undefined}
        />
      </div>
    </PanelSection>
  );
}

/**
 * Counting needs nothing else of a project, so local and server entries both fit, whatever more
 * they carry.
 */
interface TypedProject {
  projectType: WorkflowProjectType;
}

interface ProjectStatisticsCardProps {
  icon: ReactNode;
  title: string;
  description: string;
  /** Absent while nobody is signed in. */
  projects?: readonly TypedProject[];
}

function ProjectStatisticsCard({ icon, title, description, projects }: ProjectStatisticsCardProps) {
  const { t } = useTranslation(["desktop", "common"]);
  // An absent list is counted as empty to keep the call simple. Those zeros are not drawn, because
  // the markup below asks for the list itself.
  const counts = countProjectsByType(projects ?? []);
  return (
    <SettingCard className={styles.card}>
      <header>
        {icon}
        <div>
          <h4>{title}</h4>
          <p>{description}</p>
        </div>
        <strong>{projects ? t("projectCount", { count: projects.length }) : "—"}</strong>
      </header>
      {projects ? (
        <dl aria-label={t("projectTypeBreakdown")}>
          {WORKFLOW_PROJECT_TYPE_DEFINITIONS.map(({ id, labelKey }) => (
            <div key={id}>
              <dt>{t(labelKey, { ns: "common" })}</dt>
              <dd>{counts[id]}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <p className={styles.unavailable}>{t("loginToViewCloudProjects")}</p>
      )}
    </SettingCard>
  );
}

/**
 * Goes through the list once and adds to the entry of each project's type. Two workflows and one
 * kanban board give workflow 2, conversation 0 and kanban 1.
 */
function countProjectsByType(
  projects: readonly TypedProject[],
): Record<WorkflowProjectType, number> {
  // Each type needs its start value here: without one, adding 1 to undefined would give NaN. The
  // declared return type makes the compiler complain when a type is missing.
  const counts = { workflow: 0, conversation: 0, kanban: 0 };
  for (const { projectType } of projects) counts[projectType] += 1;
  return counts;
}
