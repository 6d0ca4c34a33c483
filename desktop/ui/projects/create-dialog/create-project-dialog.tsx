import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Button } from "../../kit/controls/index.ts";
import { isApiSuccess, type ApiResponse } from "../../server/index.ts";
import { leaveServerWait, useDesktopStore, type NewProjectOutcome } from "../../store/index.ts";
import {
  LocalProjectDestinationFields,
  ModalShell,
  useParentDirectory,
} from "../dialog-frame/index.ts";
import styles from "./create-project-dialog.module.css";
import { MissingCloudAppDialog } from "./missing-cloud-app-dialog.tsx";

interface CreateProjectDialogProps {
  icon: ReactNode;
  title: string;
  description: string;
  initialName?: string;
  namePlaceholder: string;
  submitLabel: string;
  busyLabel: string;
  /** Says that the project is there, and its side on the server is not. */
  cloudFailedTitle: string;
  /** Without a folder the project goes where projects usually go. */
  create(name: string, parentDirectoryPath?: string): Promise<ApiResponse<NewProjectOutcome>>;
  onClose(): void;
  /** The dialog has asked to be closed before. */
  onCreated(projectId: string): void;
  /** What else is to be chosen; it stands before the name. */
  children?: ReactNode;
  /** Among that. What was refused of one type says nothing of another. */
  projectType?: WorkflowProjectType;
}

/** What is wrong with the place is told with one of these words. */
const IS_ABOUT_FOLDER = /项目存放路径|项目目录|文件夹|folder|directory/i;

/** Asks what a new project is called and where it lies, until there is one. */
export function CreateProjectDialog(props: CreateProjectDialogProps) {
  const { create, onClose, onCreated, projectType } = props;
  const { t } = useTranslation("desktop");
  // Whatever else is being done to projects must end first.
  const isStoreBusy = useDesktopStore((state) => state.loading);
  const directory = useParentDirectory();
  const nameInput = useRef<HTMLInputElement>(null);
  const [name, setName] = useState(props.initialName ?? "");
  const [refusal, setRefusal] = useState({ projectType, message: "" });
  const [cloudless, setCloudless] = useState<{ project: LocalProjectSummary; reason: string }>();
  const [isCreating, setIsCreating] = useState(false);
  const isBusy = isCreating || directory.isSelecting;

  /** The project is made nevertheless; then the user is asked what becomes of it. */
  const cancel = isCreating ? leaveServerWait : onClose;

  function finish(projectId: string): void {
    onClose();
    onCreated(projectId);
  }

  const setNameError = (message: string) => setRefusal({ projectType, message });

  function refuse(message: string): void {
    if (IS_ABOUT_FOLDER.test(message)) directory.setError(message);
    else setNameError(message);
  }

  async function submit(): Promise<void> {
    const displayName = name.trim();
    if (!displayName) return setNameError(t("enterProjectName"));
    // The same would be refused again.
    if (directory.error) return;
    setNameError("");
    setIsCreating(true);
    const answer = await create(displayName, directory.path || undefined);
    setIsCreating(false);
    if (!isApiSuccess(answer) || !answer.data) return refuse(answer.errMessage);
    const { project, remote } = answer.data;
    if (remote.status !== "failed") return finish(project.id);
    setCloudless({ project, reason: remote.errMessage });
  }

  if (cloudless) {
    return (
      <MissingCloudAppDialog
        {...cloudless}
        icon={props.icon}
        title={props.title}
        heading={props.cloudFailedTitle}
        onClose={onClose}
        onOpen={finish}
      />
    );
  }
  return (
    <ModalShell
      icon={props.icon}
      title={props.title}
      description={props.description}
      isBusy={isBusy}
      canLeave={isCreating}
      initialFocusRef={nameInput}
      onClose={cancel}
      onSubmit={() => void submit()}
      footer={
        <>
          <Button disabled={directory.isSelecting} onClick={cancel}>
            {t("cancel")}
          </Button>
          <Button
            variant="primary"
            type="submit"
            disabled={isBusy || isStoreBusy}
            isBusy={isCreating}
          >
            {isCreating ? props.busyLabel : props.submitLabel}
          </Button>
        </>
      }
    >
      <fieldset className={styles.choices} disabled={isBusy}>
        {props.children}
      </fieldset>
      <LocalProjectDestinationFields
        nameRef={nameInput}
        name={name}
        nameError={refusal.projectType === projectType ? refusal.message : ""}
        namePlaceholder={props.namePlaceholder}
        directory={directory}
        disabled={isBusy}
        onNameChange={(changed) => {
          setName(changed);
          setNameError("");
          directory.setError("");
        }}
      />
    </ModalShell>
  );
}
