/** The two places where a user works: this machine and the server. */
import { storeText } from "@orvanta/shared/browser-storage";
import { translateDesktop } from "@orvanta/shared/i18n";
import { isWorkspaceConnectionActive } from "../../model/connection/index.ts";
import type { ProjectSource } from "../../model/projects/index.ts";
import { validateApiConnectionWithClient } from "../../server/index.ts";
import {
  askToSignIn,
  checkRefusal,
  greetServer,
  noteAccountConnection,
  setConnection,
  storeSignIn,
} from "../connection/index.ts";
import { ensureSavedBeforeAction } from "../files/index.ts";
import { ACTIVE_WORKSPACE_STORAGE_KEY } from "../record/connection.ts";
import { clearSelectedWorkflowState, showError, useDesktopStore } from "../record/index.ts";
import { readLocalLists, refreshServerProjects, showLocalLists } from "./project-lists.ts";

/**
 * Writes the choice to browser storage under its key as well as to the store, so both name the
 * same place.
 */
export function setActiveWorkspaceId(activeWorkspaceId: ProjectSource): void {
  storeText(ACTIVE_WORKSPACE_STORAGE_KEY, activeWorkspaceId);
  useDesktopStore.setState({ activeWorkspaceId });
}

/** Whether the place can be worked in. If not, the output says why. */
export async function connectWorkspaceForAction(workspaceId: ProjectSource): Promise<boolean> {
  return workspaceId === "local" ? connectLocalWorkspace() : connectServerWorkspace();
}

/**
 * Needs the bridge that the desktop app puts on the window. Without it the active workspace stays
 * as it was.
 */
function connectLocalWorkspace(): boolean {
  if (!window.orvantaDesktop) {
    showError(translateDesktop("localWorkspaceDesktopAppOnly"));
    return false;
  }
  setActiveWorkspaceId("local");
  return true;
}

/**
 * Notes the account first and compares it after each wait on the server, since the user may sign
 * in elsewhere meanwhile.
 */
async function connectServerWorkspace(): Promise<boolean> {
  const server = noteAccountConnection();
  if (!server) return false;
  const { serverUrl, apiKey } = server;
  const greeting = await greetServer({ check: validateApiConnectionWithClient });
  // An answer for an account that is no longer current must not overwrite the connection of the
  // next one.
  if (!server.isCurrent()) return false;
  const reached = { mode: "remote", serverUrl, apiKey } as const;
  // A refusal that leaves the account current falls through to the general error below.
  if (!greeting.ok && greeting.isRefused) {
    await checkRefusal();
    // It has asked the user to sign in.
    if (!server.isCurrent()) return false;
  }
  if (!greeting.ok) {
    const { message } = greeting;
    setConnection({ ...reached, status: "error" }, (change) => showError(message, -1, { change }));
    return false;
  }
  const { answer } = greeting;
  const account = answer.status === "known" ? answer.account : undefined;
  const { connection } = useDesktopStore.getState();
  // With "known" the answer's user comes first, with "refused" there is none even if the store
  // still holds one, and otherwise the store's user stays.
  const user = answer.status === "refused" ? undefined : (account?.user ?? connection.user);
  // The server is reached but nobody is signed in: the connection counts as connected, yet the
  // result is false because no work can begin.
  if (!user) {
    setConnection({ ...reached, user, status: "connected" }, askToSignIn);
    return false;
  }
  const apiKeyId = account?.apiKeyId ?? connection.apiKeyId;
  setConnection({ ...reached, apiKeyId, user, status: "connected" });
  // Read before the wait below, so it tells whether setConnection itself has outdated the noted
  // account, not what happens while the sign-in is stored.
  const isListCurrent = server.isCurrent();
  // A sign-in that can't be stored is shown as an error, but the workspace still opens.
  await storeSignIn().catch(showError);
  // What has just been learned of the account may have emptied the list.
  if (!isListCurrent) await refreshServerProjects();
  return true;
}

/** Goes to one of the two places; true also when the user is there already. */
export async function selectWorkspace(workspaceId: ProjectSource): Promise<boolean> {
  const { activeWorkspaceId, connection } = useDesktopStore.getState();
  const hasHost = Boolean(window.orvantaDesktop);
  // Being in the right place is not enough: with an inactive connection the same workspace is
  // connected again.
  if (
    workspaceId === activeWorkspaceId &&
    isWorkspaceConnectionActive(connection, workspaceId, hasHost)
  ) {
    return true;
  }
  const action = translateDesktop("actionSwitchWorkspace");
  // Asked before any state changes, so a refusal leaves everything as it is. Reconnecting to the
  // same place skips the question.
  if (workspaceId !== activeWorkspaceId && !(await ensureSavedBeforeAction(action))) return false;
  useDesktopStore.setState({ loading: true, output: { type: "empty" } });
  const isOpen =
    (await connectWorkspaceForAction(workspaceId)) &&
    (workspaceId === "local" ? await showLocalWorkspace() : await showServerWorkspace());
  // On success the lists or the cleared selection have already ended the loading.
  if (!isOpen) useDesktopStore.setState({ loading: false });
  return isOpen;
}

/**
 * Reads first, then hands over the lists together with the cleared selection.
 */
async function showLocalWorkspace(): Promise<boolean> {
  showLocalLists(await readLocalLists(), { ...clearSelectedWorkflowState(), loading: false });
  return true;
}

/**
 * The old selection is cleared only after the server's list has arrived.
 */
async function showServerWorkspace(): Promise<boolean> {
  if (await refreshServerProjects()) {
    useDesktopStore.setState({ ...clearSelectedWorkflowState(), loading: false });
    return true;
  }
  showError(translateDesktop("workspaceConfigInvalid"), 400);
  return false;
}
