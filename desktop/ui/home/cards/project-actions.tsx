/*
 * Builds the menu items for one project. A project with a local side gets items chosen by its
 * capabilities and by the state of its link to the server; any other gets a download and a copy
 * item. The items that need a dialog only hand a request to the caller through onOpenDialog,
 * whereas creating the server application or leaving the wait for it goes straight to the store.
 */
import { Cloud, CopyPlus, Download, Pencil, Trash2, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { MenuItem, MenuSeparator } from "../../kit/overlays/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import type { ProjectDialogRequest } from "../../projects/actions/index.ts";
import { isApiSuccess } from "../../server/index.ts";
import { loadingForAction } from "../../projects/dialog-frame/index.ts";
import {
  createServerApplication,
  leaveServerWait,
  showFailure,
  useDesktopStore,
} from "../../store/index.ts";
import { canLocalizeServerProject, formatServerLocalizationActionLabel } from "./card-texts.ts";

export interface ProjectActionsProps {
  project: ProjectSummary;
  onOpenDialog: (request: ProjectDialogRequest) => void;
  onOpenLogin: () => void;
}

/** What can be done to a project, on the side from which it is shown. */
export function ProjectActions(props: ProjectActionsProps) {
  // A project known on both sides counts as local here, since just the presence of `local` is
  // asked. Passing it on separately gives LocalActions a value that can't be undefined.
  const { local } = props.project;
  return local ? <LocalActions {...props} local={local} /> : <ServerActions {...props} />;
}

interface LocalActionsProps extends ProjectActionsProps {
  local: LocalProjectSummary;
}

function LocalActions({ project, local, onOpenDialog, onOpenLogin }: LocalActionsProps) {
  const { t } = useTranslation("desktop");
  const isSignedIn = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  const { copy, updateInfo, remove } = local.capabilities;
  // All three must hold: the origin is "user", packageId is exactly null, and there is no binding
  // yet. A project that is bound already gets no item for it.
  const isBindable = local.origin === "user" && local.packageId === null && !local.serverBinding;
  // Asked with this project's id, so that the menu of one project doesn't offer to cancel the
  // binding of another. While it holds, the cancel item takes the place of the create item.
  const isBinding = useDesktopStore(({ projectAction }) =>
    loadingForAction(projectAction, "local", project.id, "bind-server"),
  );
  // A pending binding wins over the sign-in state, but for the label alone. What the item does
  // depends on isSignedIn: signed out, it opens the login under either label.
  const bindLabel = local.pendingServerBinding
    ? "continueBindingCloudApp"
    : isSignedIn
      ? "createCloudApp"
      : "loginToCreateCloudApp";
  return (
    <>
      {copy && (
        <MenuItem icon={<CopyPlus />} onSelect={() => onOpenDialog({ action: "clone", project })}>
          {t("cloneProject")}
        </MenuItem>
      )}
      {updateInfo && (
        <MenuItem icon={<Pencil />} onSelect={() => onOpenDialog({ action: "edit", project })}>
          {t("editProjectInfo")}
        </MenuItem>
      )}
      {isBinding && (
        <MenuItem icon={<X />} onSelect={leaveServerWait}>
          {t("cancelCreateCloudApp")}
        </MenuItem>
      )}
      {isBindable && !isBinding && (
        <MenuItem
          icon={<Cloud />}
          onSelect={isSignedIn ? () => void createCloudApp(project.id) : onOpenLogin}
        >
          {t(bindLabel)}
        </MenuItem>
      )}
      {remove && (
        <>
          <MenuSeparator />
          <MenuItem
            icon={<Trash2 />}
            tone="danger"
            onSelect={() => onOpenDialog({ action: "delete", project })}
          >
            {t("deleteProject")}
          </MenuItem>
        </>
      )}
    </>
  );
}

/**
 * The menu item drops the promise with `void`, so a failed answer has to be dealt with in here;
 * nothing further up would see it.
 */
async function createCloudApp(projectId: string): Promise<void> {
  const answer = await createServerApplication(projectId);
  // Some refusals are left to whoever has asked.
  if (!isApiSuccess(answer)) showFailure(answer);
}

/** What can't be done says why. */
function ServerActions({ project, onOpenDialog }: ProjectActionsProps) {
  // One check governs both items. They stay in the menu when disabled, and their labels are made
  // from the project and the action, so each can carry its own reason.
  const isDisabled = !canLocalizeServerProject(project);
  return (
    <>
      <MenuItem
        icon={<Download />}
        disabled={isDisabled}
        onSelect={() => onOpenDialog({ action: "download", project })}
      >
        {formatServerLocalizationActionLabel(project, "download")}
      </MenuItem>
      <MenuItem
        icon={<CopyPlus />}
        disabled={isDisabled}
        onSelect={() => onOpenDialog({ action: "copy", project })}
      >
        {formatServerLocalizationActionLabel(project, "copy")}
      </MenuItem>
    </>
  );
}
