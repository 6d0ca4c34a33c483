/** The variables of the open project's runs. */
import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type { ProjectEnvPayload } from "../../../host/local-projects/types.ts";
import { projectUsesExecutor } from "../../model/projects/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { useDesktopStore } from "../record/index.ts";

/**
 * Leaves `envSaving` out, so whoever must end a save as well sets that beside it.
 */
const NO_ENVIRONMENT = { envConfig: null, envError: "", envLoading: false };

/**
 * Reads the variables of a local project into the store. A project without any, or a target other
 * than "dev", clears what was shown, and the latter also leaves an explanation in `envError`.
 */
export async function loadEnvConfig(
  projectId = useDesktopStore.getState().selectedWorkflow,
  target = "dev",
): Promise<void> {
  if (!projectId || !hasEnvironment(projectId)) {
    useDesktopStore.setState(NO_ENVIRONMENT);
    return;
  }
  if (target !== "dev") {
    const envError = translateDesktop("envDetailsOnlyManageLocalDev");
    useDesktopStore.setState({ ...NO_ENVIRONMENT, envError });
    return;
  }
  // Noted before the wait: if another project is opened meanwhile, neither the answer nor the
  // error of this one reaches the store.
  const isOpen = noteOpenProject(projectId);
  // The earlier `envConfig` stays in place until the answer arrives.
  useDesktopStore.setState({ envLoading: true, envError: "" });
  try {
    const envConfig = await window.orvantaDesktop.readLocalProjectEnvConfig(projectId);
    if (isOpen()) useDesktopStore.setState({ ...NO_ENVIRONMENT, envConfig });
  } catch (error) {
    const envError = translateOrvantaError(error);
    if (isOpen()) useDesktopStore.setState({ ...NO_ENVIRONMENT, envError });
  }
}

/** Answers whether it is stored. */
export async function saveEnvConfig(payload: ProjectEnvPayload): Promise<boolean> {
  const { selectedWorkflow: projectId, envConfig } = useDesktopStore.getState();
  if (!projectId) return false;
  if (!hasEnvironment(projectId)) {
    useDesktopStore.setState({ ...NO_ENVIRONMENT, envSaving: false });
    return false;
  }
  // Whatever the payload lacks is removed, so it must come from what this project has.
  if (envConfig?.workflowId !== projectId) return false;
  const isOpen = noteOpenProject();
  useDesktopStore.setState({ envSaving: true, envError: "" });
  try {
    // The variables as they were read go along with the new ones, so the host receives both.
    const saved = await window.orvantaDesktop.saveLocalProjectEnvConfig(projectId, {
      ...payload,
      shownVars: envConfig.customVars,
    });
    if (isOpen()) useDesktopStore.setState({ envSaving: false, envError: "", envConfig: saved });
    // It is stored even if another project has been opened since; just the update of the store is
    // skipped then.
    return true;
  } catch (error) {
    const envError = translateOrvantaError(error);
    // `envConfig` is kept, so a further attempt still passes the check that it belongs to this
    // project.
    if (isOpen()) useDesktopStore.setState({ envSaving: false, envError });
    return false;
  }
}

/** Only what runs on this machine has one here. */
function hasEnvironment(projectId: string): boolean {
  // Both are needed: the project was selected from the local source, and the list says that its
  // executor is local.
  const { workflows, selectedProjectSource } = useDesktopStore.getState();
  return selectedProjectSource === "local" && projectUsesExecutor(workflows, projectId, "local");
}
