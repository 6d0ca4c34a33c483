/*
 * Draws one row of the recent tasks as a single button that opens the task. Its title is sought
 * from the most telling source down: the schedule's name, the user's question, the conversation's
 * title, what the assistant worked on, and last the project's name. Conversations come from the
 * store, the rest from the task, its listed project and the target hook. Small components fill in
 * the icon, the line of facts and the mark at the end.
 */
import {
  CalendarClock,
  CircleHelp,
  CircleX,
  History,
  MessageCircle,
  TriangleAlert,
  type LucideIcon,
} from "lucide-react";
import { memo, useId } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { DesktopMenuButton, MetaLine, TwoLines } from "../../kit/lists/index.ts";
import { Ring } from "../../kit/states/index.ts";
import { getProjectCard, type ProjectSummary } from "../../model/projects/index.ts";
import { FolderCardIcon, ProjectAppCardIcon } from "../../projects/project-card/index.ts";
import { getStatusTone } from "../../projects/run-status/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { useTaskTarget } from "./assistant-task.ts";
import styles from "./recent-run-tasks.module.css";
import {
  findConversationTitles,
  formatRunCreatedAt,
  formatRunStatus,
  formatTaskDuration,
} from "./task-texts.ts";
import type { RecentRunTask } from "./tasks.ts";

interface TaskEntryProps {
  task: RecentRunTask;
  /** Absent where it is gone, or nobody may see it. */
  project?: ProjectSummary;
  onOpen: (task: RecentRunTask) => void;
}

export const TaskEntry = memo(function TaskEntry({ task, project, onOpen }: TaskEntryProps) {
  const { t } = useTranslation("desktop");
  // The button's `aria-label` replaces its content as the spoken name, so the line of facts is
  // tied to it as a description.
  const factsId = useId();
  // The finder returns a new object on each call. The shallow comparison keeps an unrelated store
  // update from counting as a change and drawing the row again.
  const titles = useDesktopStore(
    useShallow(({ workflowConversations, serverConversations }) =>
      findConversationTitles(
        task.source === "local" ? workflowConversations : serverConversations,
        task,
      ),
    ),
  );
  const { status, scheduleId, scheduleName } = task;
  const target = useTaskTarget(task);
  const targetName = (target.project ?? target.folder)?.name;
  // The listed project's name goes before the one noted on the task, which serves where the
  // project is not listed.
  const projectName = target.isOfAssistant
    ? t("developerAssistantLabel")
    : (project?.name ?? task.workflowName);
  const owner = targetName ? t("assistantTaskOwner", { name: targetName }) : projectName;
  // Only undefined passes on to the next source here, so a blank title has to arrive as undefined.
  const ownTitle = titles.run ?? titles.conversation ?? targetName;
  const title = scheduleId ? scheduleName || t("scheduleFallbackName") : (ownTitle ?? projectName);
  // Without a title of its own the row is already headed by the project's name, and the owner
  // would only repeat it. A question "Second" in project "p" gives the title "Second" with the
  // owner "p"; with no question or other title, "p" stands alone.
  const hasOwner = scheduleId !== undefined || ownTitle !== undefined;
  // The spoken name has the status in every case, while the visible line leaves out success.
  const names = { title, status: formatRunStatus(status) };
  return (
    <li>
      <DesktopMenuButton
        className={styles.entry}
        aria-label={t(
          scheduleId ? "openScheduledTaskWithStatus" : "openRecentTaskWithStatus",
          names,
        )}
        aria-describedby={factsId}
        onClick={() => onOpen(task)}
      >
        {target.folder ? (
          <FolderCardIcon appCard={target.folder.appCard} size="xs" />
        ) : (
          <TaskIcon task={task} project={target.project ?? project} />
        )}
        <TwoLines title={title} detailId={factsId}>
          <MetaLine hasTwoRows={(task.failedCount ?? 0) > 0}>
            {status !== "success" && <Status status={status} />}
            {hasOwner && <span title={owner}>{owner}</span>}
            <span>{formatRunCreatedAt(task.createdAt)}</span>
            {scheduleId ? <ScheduleCounts task={task} /> : <Duration task={task} />}
          </MetaLine>
        </TwoLines>
        <TaskKind task={task} />
      </DesktopMenuButton>
    </li>
  );
});

/** A state that wants to be seen takes its place. */
function TaskKind({ task: { scheduleId, conversationId, status } }: { task: RecentRunTask }) {
  // A schedule keeps its mark in any state. A conversation has it only after success, so one that
  // is running or has failed shows none.
  const { t } = useTranslation("desktop");
  if (!scheduleId && !(conversationId && status === "success")) return undefined;
  return (
    <span className={styles.kind} title={t(scheduleId ? "scheduled" : "conversationTask")}>
      {scheduleId ? <CalendarClock /> : <MessageCircle />}
    </span>
  );
}

/** That of its project, else one that tells what kind of task it is. */
function TaskIcon({ task, project }: Pick<TaskEntryProps, "task" | "project">) {
  // Used only without a project: the card is then made from the type alone.
  const projectType = task.conversationId ? "conversation" : "workflow";
  return (
    <ProjectAppCardIcon
      size="xs"
      appCard={getProjectCard(project ?? { projectType })}
      projectName=""
    />
  );
}

/**
 * Keyed by the raw status. Success is missing because the row draws no status for it; any other
 * unknown value gets the history icon below.
 */
const STATUS_ICONS: Record<string, LucideIcon | typeof Ring> = {
  running: Ring,
  waiting_for_input: CircleHelp,
  failed: CircleX,
  timed_out: TriangleAlert,
  aborted: CircleX,
};

function Status({ status }: { status: string }) {
  const Icon = STATUS_ICONS[status] ?? History;
  return (
    <span data-tone={getStatusTone(status) ?? "default"} className={styles.status}>
      <Icon />
      {formatRunStatus(status)}
    </span>
  );
}

/**
 * A missing failure count is taken as 0 and hidden. With 5 runs and 2 failures both counts show,
 * and the row gives its facts two lines under the same condition, so the two checks have to change
 * together.
 */
function ScheduleCounts({ task: { runCount, failedCount = 0 } }: { task: RecentRunTask }) {
  const { t } = useTranslation("desktop");
  return (
    <>
      <span>{t("scheduleRunCount", { count: runCount })}</span>
      {failedCount > 0 && (
        <span title={t("scheduleFailedCountDetail", { count: failedCount })}>
          {t("scheduleFailedCount", { count: failedCount })}
        </span>
      )}
    </>
  );
}

function Duration({ task }: { task: RecentRunTask }) {
  const duration = formatTaskDuration(task);
  return duration && <span>{duration}</span>;
}
