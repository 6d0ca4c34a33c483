/*
 * Turns pasted text into an invitation token or a translated message saying what is wrong with it.
 * Checks run from the whole text down to the token, and the first that fails decides the message.
 */
import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";

type InvitationLink = { ok: true; token: string } | { ok: false; message: string };

/** `https://any.host/invite/TOKEN`. The token is good for the configured server, whatever the host is. */
export function parseProjectInvitationLink(text: string): InvitationLink {
  const link = text.trim();
  if (link === "") return refuse("invitationPasteLink");
  const url = URL.parse(link);
  if (!url) return refuse("invitationInvalidFormat");
  if (!/^https?:$/.test(url.protocol)) return refuse("invitationMustUseHttp");
  // Dropping empty segments makes "//invite/a/" read as "invite" and "a". Query and hash aren't
  // part of pathname.
  const [first, second, ...others] = url.pathname.split("/").filter(Boolean);
  if (first !== "invite" || !second || others.length > 0) return refuse("invitationNotOrvanta");
  // Decoding follows the split, so "a%2Fb" remains one segment and is then refused for its slash.
  const token = decode(second).trim();
  return token === "" || token.includes("/")
    ? refuse("invitationTokenInvalid")
    : { ok: true, token };
}

function refuse(key: MessageKey<"desktop">): InvitationLink {
  return { ok: false, message: translateDesktop(key) };
}

/** Empty for what was never encoded. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return "";
  }
}
