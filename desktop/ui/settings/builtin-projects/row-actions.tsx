/*
 * Decides which buttons a project row offers. Projects that weren't installed by download get
 * none. The others may get a remove button, followed either by the download controls or by a
 * single button that installs, updates or retries. Status, feed error and the action still waiting
 * for the host are weighed together, and every press goes out through onAct.
 */
import { Download } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { BuiltinProjectState } from "../../../host/bridge/index.ts";
import { Button } from "../../kit/controls/index.ts";
import type { RowActionProps } from "./builtin-project-row.tsx";
import styles from "./builtin-project-row.module.css";
import { DownloadActions } from "./download.tsx";
import { hasFeed } from "./feed-failure.ts";
import { builtinBusyStage, builtinProjectDisplayName } from "./texts.ts";
import { isDownloading } from "./use-builtin-projects.ts";

/** Sources are there as long as their folder; only what was downloaded is managed. */
export function RowActions(props: RowActionProps) {
  if (props.project.source !== "installation") return null;
  return (
    <div className={styles.actions}>
      <RemoveButton {...props} />
      {isDownloading(props.project) ? <DownloadActions {...props} /> : <InstallButton {...props} />}
    </div>
  );
}

function RemoveButton({ project, projects, nameId, action, onAct }: RowActionProps) {
  const { t } = useTranslation("desktop");
  const { id, status } = project;
  // An installed project can be downloading an update, so being installed isn't enough to offer
  // removal here.
  if (!isInstalled(project) || isDownloading(project) || status === "installing") return null;
  // Looks for the first other installed project that needs this one. If A is installed and lists
  // B, B's button is disabled and its title names A. With two such projects, the second is named
  // only once the first is gone.
  const dependent = projects.find(
    (other) => other.id !== id && isInstalled(other) && other.dependencies.includes(id),
  );
  return (
    <Button
      size="sm"
      variant="ghost"
      objectId={nameId}
      title={
        dependent
          ? t("removeDependentFirst", { name: builtinProjectDisplayName(dependent) })
          : t("removeBuiltinProject")
      }
      disabled={action !== undefined || status === "checking" || dependent !== undefined}
      isBusy={action === "remove"}
      onClick={() => onAct("remove")}
    >
      {t("remove")}
    </Button>
  );
}

/** Installs, updates or tries again; says what is being done while there is nothing to press. */
function InstallButton({ project, nameId, action, onAct }: RowActionProps) {
  const { t } = useTranslation("desktop");
  const { status } = project;
  if (!hasFeed(project)) return null;
  // The cast lets every status be looked up; those without an entry give undefined and go into the
  // branch below.
  const offer = OFFERS[status as keyof typeof OFFERS];
  if (!offer) {
    // Without an offer the button only reports work. An install still waiting for its answer
    // counts too, whatever status the host has reported meanwhile.
    if (status !== "installing" && status !== "checking" && action !== "install") return null;
    const { label, name } = builtinBusyStage(project);
    return (
      <Button size="sm" variant="soft" isBusy aria-label={name} objectId={nameId}>
        {label}
      </Button>
    );
  }
  const isInstalling = action === "install";
  return (
    <Button
      size="sm"
      variant="soft"
      objectId={nameId}
      disabled={action !== undefined}
      isBusy={isInstalling}
      onClick={() => onAct("install")}
    >
      {!isInstalling && <Download />}
      {t(isInstalling ? "builtinInstalling" : offer)}
    </Button>
  );
}

/**
 * The statuses that can be installed from, each with the message key for its button. They all lead
 * to the same "install" action.
 */
const OFFERS = {
  not_installed: "builtinInstall",
  update_available: "builtinUpdate",
  failed: "retry",
} as const;

/**
 * A known installed version is enough, whatever the status: a failed update with installedVersion
 * "1.2.0" still leaves something to remove, while a failed first installation doesn't.
 */
function isInstalled({ status, installedVersion }: BuiltinProjectState): boolean {
  return (
    installedVersion !== undefined ||
    status === "available" ||
    status === "available_offline" ||
    status === "update_available"
  );
}
