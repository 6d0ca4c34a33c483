/*
 * Shows a project's id in a group field and, for a local project of "user" origin, how it stands
 * with the server and a button that creates an application there. ProjectUuid holds only the error
 * text, which CloudApp sends up through onError so that it appears as the field's issue. Progress
 * isn't kept here: CloudApp and BindingNote derive theirs from the project's bindings and the
 * store.
 */
import { Cloud } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Button, Field } from "../../kit/controls/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { isApiSuccess } from "../../server/index.ts";
import {
  createServerApplication,
  leaveServerWait,
  readServerBinding,
  useDesktopStore,
} from "../../store/index.ts";
import { loadingForAction } from "../dialog-frame/index.ts";
import styles from "./project-info-editor.module.css";
import { StaticInfoText } from "./static-info-text.tsx";

/** Who the project is for the server, and how it becomes somebody there. */
export function ProjectUuid({ project: { local, server } }: { project: ProjectSummary }) {
  const { t } = useTranslation("desktop");
  const [error, setError] = useState("");
  // The local packageId wins when both sides are present; the server's id counts only without a
  // local project. If the result is empty, the field shows the "not created yet" text, without the
  // mono style meant for ids.
  const id = local ? local.packageId : server?.id;
  // A project known only to the server gives undefined here, so it gets neither the note nor the
  // button.
  const canBind = local?.origin === "user";
  return (
    <Field
      label={t("projectUuid")}
      note={canBind ? <BindingNote project={local} /> : undefined}
      issue={error}
      isGroup
    >
      <div className={styles.uuid}>
        <StaticInfoText value={id || t("notCreatedYet")} mono={Boolean(id)} />
        {canBind && <CloudApp project={local} onError={setError} />}
      </div>
    </Field>
  );
}

function BindingNote({ project }: { project: LocalProjectSummary }) {
  const { t } = useTranslation("desktop");
  const { pendingServerBinding } = project;
  // Selecting the URL string instead of the binding means a render follows only when the URL
  // itself changes. A URL found here takes precedence over a pending binding.
  const serverUrl = useDesktopStore((state) => readServerBinding(project, state)?.serverUrl);
  if (serverUrl) return t("boundServerSourceLocal", { serverUrl });
  return pendingServerBinding
    ? t("cloudUuidPendingBinding", { serverUrl: pendingServerBinding.serverUrl })
    : t("cloudAppUploadsMetadataOnly");
}

interface CloudAppProps {
  project: LocalProjectSummary;
  onError(message: string): void;
}

function CloudApp({ project, onError }: CloudAppProps) {
  const { t } = useTranslation("desktop");
  const { id, serverBinding, pendingServerBinding } = project;
  const canCreate = useDesktopStore(({ connection }) => isAuthenticatedConnection(connection));
  const isBinding = useDesktopStore(({ projectAction }) =>
    loadingForAction(projectAction, "local", id, "bind-server"),
  );
  // While the action still runs, the busy view with its cancel button stays, even if serverBinding
  // is already set.
  if (serverBinding && !isBinding) {
    return (
      <Badge variant="success">
        <Cloud />
        {t("cloudAppCreated")}
      </Badge>
    );
  }

  async function create(): Promise<void> {
    // The button isn't disabled for a signed-out user; the click explains what is missing.
    if (!canCreate) return onError(t("loginRequiredToCreateCloudApp"));
    onError("");
    const answer = await createServerApplication(id);
    // Success sets nothing here: the view changes once the project arrives with a serverBinding.
    if (!isApiSuccess(answer)) onError(answer.errMessage);
  }

  // A pending binding comes before the sign-in check, so "continueBinding" is shown even to a
  // signed-out user, whose click then ends in the login message.
  const idleText = pendingServerBinding
    ? "continueBinding"
    : canCreate
      ? "createCloudApp"
      : "createAfterLogin";
  return (
    <div className={styles.line}>
      <Badge className={styles.state} variant={pendingServerBinding ? "warning" : "muted"}>
        <Cloud />
        {t(pendingServerBinding ? "cloudBindingPending" : "cloudAppNotCreated")}
      </Badge>
      <Button size="sm" isBusy={isBinding} onClick={create}>
        {!isBinding && <Cloud />}
        {t(isBinding ? "creating" : idleText)}
      </Button>
      {isBinding && (
        <Button size="sm" variant="ghost" onClick={leaveServerWait}>
          {t("cancel")}
        </Button>
      )}
    </div>
  );
}
