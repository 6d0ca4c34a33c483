/*
 * Drives an invitation from typed link to membership. check() parses the link and looks up its
 * token; accept() uses the invitation that was found and reports to the caller through onAccepted.
 * Each step replaces the whole state, so an error, an invitation or an outcome lasts only if the
 * step carries it over. Both run under useExclusiveWork, whose busyKey tells which one is under
 * way.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { useState } from "react";
import { useExclusiveWork } from "../../kit/focus/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { createApiClient, isApiSuccess, type ProjectInvitation } from "../../server/index.ts";
import { createServerWait, useDesktopStore } from "../../store/index.ts";
import { parseProjectInvitationLink } from "./invitation-link.ts";
import { formatInvitationAcceptError } from "./invitation-texts.ts";

/**
 * Created once for the module, not per hook call, so the dialog can import leaveInvitation and end
 * a wait begun in here.
 */
const [beginInvitation, leaveInvitation] = createServerWait();
export { leaveInvitation };

interface FoundInvitation {
  token: string;
  invitation: ProjectInvitation;
  project: { id: string; name: string };
}

interface InvitationState {
  error: string;
  /** What the link has led to. */
  found?: FoundInvitation;
  /** Whether it was accepted here, and the list of projects knows it already. */
  joined?: { isListed: boolean };
}

const NOTHING: InvitationState = { error: "" };

interface InvitationCallbacks {
  onRequestLogin(): void;
  /** Answers whether the list of projects was read again. */
  onAccepted(): Promise<boolean>;
}

/** From a link to a joined project. The link is used for that alone, and kept nowhere. */
export function useInvitation({ onRequestLogin, onAccepted }: InvitationCallbacks) {
  // Kept apart from the state, so resetting to NOTHING leaves the typed text alone.
  const [link, setLink] = useState("");
  const [state, setState] = useState(NOTHING);
  const { busyKey, work } = useExclusiveWork();
  const connection = useDesktopStore((store) => store.connection);
  const isSignedIn = isAuthenticatedConnection(connection);
  const client = createApiClient(connection.serverUrl, connection.apiKey);

  async function check(): Promise<void> {
    const parsed = parseProjectInvitationLink(link);
    if (!parsed.ok) return setState({ error: parsed.message });
    if (!connection.serverUrl.trim()) {
      return setState({ error: translateDesktop("inviteBindServerFirst") });
    }
    // Removes the earlier result before the request, so it can't stand beside a link it doesn't
    // belong to.
    setState(NOTHING);
    const { token } = parsed;
    const answer = await client.lookupInvitation(token, { signal: beginInvitation() });
    if (isApiSuccess(answer) && answer.data) {
      return setState({ error: "", found: { token, ...answer.data } });
    }
    const error =
      answer.errCode === 404
        ? translateDesktop("inviteInvalidLink")
        : answer.errMessage || translateDesktop("inviteReadFailed");
    setState({ error });
  }

  async function accept(found: FoundInvitation): Promise<void> {
    // The state stays as it is, so the user can accept the same invitation after signing in.
    if (!isSignedIn) return onRequestLogin();
    setState({ error: "", found });
    const signal = beginInvitation();
    const answer = await client.acceptInvitation(found.token, { signal });
    if (isApiSuccess(answer) && answer.data) {
      // The server has accepted by now. If onAccepted rejects, that only means the list isn't
      // fresh, not that joining failed.
      const isListed = await onAccepted().catch(() => false);
      return setState({
        error: "",
        found: { ...found, invitation: answer.data.invitation },
        joined: { isListed },
      });
    }
    const { errCode, errMessage } = answer;
    // The server refused the credentials although the store counts as signed in. The invitation
    // found remains.
    if (errCode === 401) return onRequestLogin();
    if (errCode === 409 || errCode === 410) {
      // It has changed meanwhile, and tells by itself what has become of it.
      const latest = await client.lookupInvitation(found.token, { signal });
      // Shows the new state in place of an error. If this lookup fails as well, the text for the
      // original code is used below.
      if (isApiSuccess(latest) && latest.data) {
        return setState({ error: "", found: { ...found, ...latest.data } });
      }
    }
    setState({ error: formatInvitationAcceptError(errCode, errMessage), found });
  }

  return {
    ...state,
    link,
    isSignedIn,
    isChecking: busyKey === "check",
    isAccepting: busyKey === "accept",
    changeLink(text: string) {
      // Editing the link drops the invitation found, so accept() can't act on a token from an
      // earlier link.
      setLink(text);
      setState(NOTHING);
    },
    check: () => work("check", check),
    accept: (found: FoundInvitation) => work("accept", () => accept(found)),
  };
}
