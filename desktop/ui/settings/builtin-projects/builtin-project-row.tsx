import { Download, PackageCheck, Pause, TriangleAlert } from "lucide-react";
import { useId, useRef } from "react";
import { useTranslation } from "react-i18next";
import type { BuiltinProjectState } from "../../../host/bridge/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { Alert, ProgressBar, Ring } from "../../kit/states/index.ts";
import styles from "./builtin-project-row.module.css";
import { DownloadProgress } from "./download.tsx";
import { RowActions } from "./row-actions.tsx";
import {
  builtinDependenciesLabel,
  builtinProjectDisplayName,
  builtinNotInstalledLabel,
  builtinStatusLabel,
} from "./texts.ts";
import { isDownloading, type BuiltinProjectAction } from "./use-builtin-projects.ts";

interface BuiltinProjectRowProps {
  project: BuiltinProjectState;
  /** All of them: some need others. */
  projects: BuiltinProjectState[];
  /** What has failed concerns others as well, and stands above them. */
  isFailureTold: boolean;
  /** What the user has asked for here and still waits for. */
  action?: BuiltinProjectAction;
  onAct(action: BuiltinProjectAction): void;
}

export interface RowActionProps extends BuiltinProjectRowProps {
  /** Of the project's name. */
  nameId: string;
}

/** One built-in project: how it stands, and what can be done with it. */
export function BuiltinProjectRow(props: BuiltinProjectRowProps) {
  const { project, projects, isFailureTold, action } = props;
  const { t } = useTranslation("desktop");
  const row = useRef<HTMLDivElement>(null);
  const nameId = useId();
  // Its buttons take each other's place. The download has some, though the installation goes on.
  useFocusAfterWork(action !== undefined && (action !== "install" || !isDownloading(project)), row);
  const name = builtinProjectDisplayName(project);
  const dependencies = builtinDependenciesLabel(project, projects);
  const hasFailed = project.status === "failed" && !isFailureTold;
  const status = isFailureTold ? builtinNotInstalledLabel(project) : builtinStatusLabel(project);
  return (
    <div ref={row} role="listitem" tabIndex={-1} className={styles.row}>
      {isFailureTold ? <PackageCheck /> : <StatusIcon {...project} />}
      <div className={styles.text}>
        <h4 id={nameId}>{name}</h4>
        {/* The alert below says the same, and whole. */}
        <p role="status" title={status} data-unseen={hasFailed || undefined}>
          {status}
        </p>
        {dependencies && <p>{dependencies}</p>}
      </div>
      <RowActions {...props} nameId={nameId} />
      {isDownloading(project) && <DownloadProgress project={project} />}
      {project.status === "installing" && (
        <div className={styles.more}>
          <ProgressBar aria-label={t("builtinInstallingProgressAria", { name })} />
          <p>{t("builtinInstallingDescription")}</p>
        </div>
      )}
      {hasFailed && <Alert className={styles.more} message={status} />}
    </div>
  );
}

function StatusIcon({ status }: BuiltinProjectState) {
  switch (status) {
    case "failed":
      return <TriangleAlert data-tone="danger" />;
    case "downloading":
      return <Download data-tone="running" />;
    case "paused":
      return <Pause />;
    case "installing":
    case "checking":
      return <Ring data-tone="running" />;
    default:
      return <PackageCheck />;
  }
}
