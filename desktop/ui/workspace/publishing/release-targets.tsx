/*
 * Renders the section in which the targets of a release are switched on or off: one switch for the
 * server and one checkbox per desktop platform. It keeps no choice of its own. It shows
 * `plan.targets` and hands a whole changed set to `onChange`, so a click shows only once the owner
 * passes a changed plan back.
 */
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Checkbox, DesktopSwitch } from "../../kit/controls/index.ts";
import styles from "./publishing.module.css";
import type { ReleasePlan } from "./release-plan.ts";

const PLATFORMS = [
  { id: "macos", name: "macOS", labelKey: "desktopTargetMacos" },
  { id: "windows", name: "Windows", labelKey: "desktopTargetWindows" },
] as const;

interface ReleaseTargetsProps {
  projectType: WorkflowProjectType;
  plan: ReleasePlan;
  disabled: boolean;
  onChange(targets: ReleasePlan["targets"]): void;
}

/** Where the version will run: on the server, and on machines with the system of this one. */
export function ReleaseTargets({ projectType, plan, disabled, onChange }: ReleaseTargetsProps) {
  const { t } = useTranslation("desktop");
  const id = useId();
  const { targets } = plan;
  const { desktopPlatform } = window.orvantaDesktop;
  // The server switch of a board is locked whatever `disabled` says, and the small text under its
  // label gives the reason.
  const isBoard = projectType === "kanban";
  return (
    <section aria-labelledby={`${id}-title`} className={styles.section}>
      <header>
        <h3 id={`${id}-title`}>{t("releaseExecutionTargets")}</h3>
        <p>{t("releaseExecutionTargetsDescription")}</p>
      </header>
      <div className={styles.switchRow}>
        <label htmlFor={`${id}-server`}>
          {t("serverCloudExecution")}
          <small>
            {t(isBoard ? "kanbanServerExecutionDisabled" : "serverCloudExecutionDescription")}
          </small>
        </label>
        <DesktopSwitch
          id={`${id}-server`}
          checked={targets.server}
          disabled={isBoard || disabled}
          onCheckedChange={(server) => onChange({ ...targets, server })}
        />
      </div>
      {PLATFORMS.map(({ id: platform, name, labelKey }) => {
        // Both rows share the single `isLocal`, so only the row of this machine may show and
        // change it. On "macos", the Windows row stays unchecked and locked even while `isLocal`
        // is true. On a platform outside the list, both rows are locked.
        const isThis = platform === desktopPlatform;
        return (
          <Checkbox
            key={platform}
            checked={isThis && targets.isLocal}
            disabled={!isThis || disabled}
            note={t(
              isThis
                ? "desktopTargetCurrentDeviceDescription"
                : "desktopTargetUnavailableOnCurrentDevice",
              { platform: name },
            )}
            onChange={(event) => onChange({ ...targets, isLocal: event.target.checked })}
          >
            {t(labelKey)}
          </Checkbox>
        );
      })}
    </section>
  );
}
