import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import { loadLateTexts } from "@orvanta/shared/i18n/page";
import { create } from "zustand";
import { loadSettingsSections } from "../../settings/index.ts";
import {
  askToSignIn,
  followDesktopUpdates,
  hydrateLocalDesktopState,
  loadWorkflows,
  refreshServerProjects,
  revalidateConnection,
  setActiveWorkspaceId,
  setConnection,
  showError,
  startConnection,
  startDesktopStore,
  takeOverDrafts,
  useDesktopStore,
} from "../../store/index.ts";
import { loadWorkspaceRooms } from "../../workspace/views/index.ts";
import { followDeveloperAssistant } from "../assistant/index.ts";
import {
  followOpenProject,
  handleRouteChange,
  showHomeRoute,
  tellListsLoaded,
  watchUnsavedWork,
} from "../navigation/index.ts";
import { followAddress, parseDesktopRoute } from "../routes/index.ts";
import { markPlatform } from "./mark-platform.ts";
import { openLinks } from "./open-links.ts";

interface StartState {
  /** "failed" holds for the life of the page. */
  phase: "connecting" | "failed" | "running";
  error?: string;
  /** What keeps the window from the server. */
  connectionError?: string;
}

export const useStart = create<StartState>()(() => ({ phase: "connecting" }));

const RECONNECT_MS = 15_000;
/** A server that doesn't answer keeps nobody from what lies on this machine. */
const SERVER_PATIENCE_MS = 3000;
/** So long the window waits for the place where it was left, rather than show another one first. */
const PLACE_PATIENCE_MS = 400;

/** Called once for each page. */
export async function startDesktop(): Promise<void> {
  markPlatform();
  openLinks();
  setActiveWorkspaceId("local");
  watchUnsavedWork();
  followOpenProject();
  // Home and settings are there at once; a project waits for the lists.
  const entered = followAddress(handleRouteChange);
  try {
    await connect();
  } catch (error) {
    setConnection({ status: "error" });
    showError(error);
    useStart.setState({ phase: "failed", error: translateOrvantaError(error) });
    return;
  }
  const isHome = parseDesktopRoute().view === "home";
  const opened = loadWorkflows({ selectDefault: isHome, onListed: tellListsLoaded }).then(
    () => entered,
  );
  if (!isHome) await Promise.race([opened, pause(PLACE_PATIENCE_MS)]);
  useStart.setState({ phase: "running" });
  void followDesktopUpdates();
  setInterval(() => {
    const { connection } = useDesktopStore.getState();
    if (connection.status === "error") void revalidateConnection({ isQuiet: true });
  }, RECONNECT_MS);
  await opened;
  remindOfLogin();
  void loadWorkspaceRooms();
  void loadSettingsSections();
  void loadLateTexts();
}

/** Reads what is stored, and reaches the server where the user works with one. */
async function connect(): Promise<void> {
  if (!window.orvantaDesktop) {
    throw new Error(translateDesktop("localWorkspaceDesktopAppOnly"));
  }
  startDesktopStore();
  followDeveloperAssistant();
  const [info] = await Promise.all([
    window.orvantaDesktop.getConnectionInfo(),
    new Promise<void>((resolve) => void hydrateLocalDesktopState(resolve).then(resolve)),
    takeOverDrafts(),
  ]);
  useDesktopStore.subscribe(({ connection }, { connection: before }) => {
    if (connection.status === "connected" && before.status !== "connected") {
      useStart.setState({ connectionError: undefined });
    }
  });
  const connected = startConnection(info).then((connectionError) => {
    useStart.setState({ connectionError });
    return { isReached: connectionError === undefined };
  });
  if (info.mode === "local") return;
  const inTime = await Promise.race([connected, pause(SERVER_PATIENCE_MS)]);
  if (inTime) return;
  // The list that is loaded meanwhile counts no longer once the account is known.
  void connected.then(({ isReached }) => isReached && refreshServerProjects());
  const route = parseDesktopRoute();
  // Whoever left the window there would find it waiting, and nothing else could be done in it.
  if (route.view === "workspace" && route.source === "server") showHomeRoute();
}

function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Said last, so that nothing else takes its place. */
function remindOfLogin(): void {
  const { mode, status, serverUrl, apiKey } = useDesktopStore.getState().connection;
  const lacksSignIn = !serverUrl.trim() || !apiKey.trim();
  if (mode !== "remote" || status !== "error" || !lacksSignIn) return;
  askToSignIn();
}
