import { validateServerReachability } from "../../server/index.ts";
import {
  askToSignIn,
  greetServer,
  noteConnection,
  setConnection,
  showServerLost,
  storeSignIn,
} from "../connection/index.ts";
import { loadOpenProject, refreshServerProjects } from "../projects/index.ts";
import { dismissReadingError, showError, useDesktopStore } from "../record/index.ts";

/**
 * Asks the server whether it is there, and who the user is. False when there is no server or it doesn't
 * answer; a quiet check doesn't say so once more.
 */
export async function revalidateConnection({ isQuiet = false } = {}): Promise<boolean> {
  const server = noteConnection();
  const { mode, apiKeyId } = useDesktopStore.getState().connection;
  if (!server.serverUrl) {
    setConnection({ status: "idle" }, mode === "remote" ? askToSignIn : undefined);
    return false;
  }
  setConnection({ status: "idle" });
  const greeting = await greetServer();
  if (!server.isCurrent()) return true;
  if (!greeting.ok || greeting.answer.status === "not reached") {
    setConnection({ status: "error" }, isQuiet ? undefined : showServerLost);
    return false;
  }
  if (greeting.answer.status === "refused") {
    setConnection({ status: "connected", user: undefined });
    return true;
  }
  const { account } = greeting.answer;
  const { user } = account;
  setConnection({ status: "connected", apiKeyId: account.apiKeyId ?? apiKeyId, user });
  dismissReadingError();
  // The host lacks it when the server went away in the middle of the sign-in.
  await storeSignIn().catch(showError);
  // Both may have been lost while the server was away.
  await refreshServerProjects();
  if (useDesktopStore.getState().selectedProjectSource === "server") await loadOpenProject();
  return true;
}

let isInDoubt = false;
/** False as well when another server is read again. */
let isReadingAgain = () => false;
let isLostAgain = false;

/** What fails always is asked for less and less often. */
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 60_000;

/**
 * For when a request got no answer: from then on the status tells whether the server is there. Where it is, the
 * answer alone was lost, as when the network changes, and all that has failed is read again.
 */
export async function checkServerLoss(): Promise<void> {
  const server = noteConnection();
  isLostAgain = true;
  if (isInDoubt || useDesktopStore.getState().connection.status !== "connected") return;
  isInDoubt = true;
  const check = await validateServerReachability();
  isInDoubt = false;
  if (!server.isCurrent()) return;
  if (!check.ok) setConnection({ status: "error" });
  else if (!isReadingAgain()) await readAgain(server.isCurrent);
}

async function readAgain(isCurrent: () => boolean): Promise<void> {
  isReadingAgain = isCurrent;
  let pause = FIRST_PAUSE_MS;
  do {
    await new Promise((resolve) => setTimeout(resolve, pause));
    pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
    isLostAgain = false;
  } while (isCurrent() && (await revalidateConnection({ isQuiet: true })) && isLostAgain);
  if (isReadingAgain === isCurrent) isReadingAgain = () => false;
}
