/** Sign-in from a terminal: it gets two codes, and a person approves the shorter one in a browser. */
import { randomInt, randomUUID } from "node:crypto";
import { OWNER, readNewExpiry, readProfile } from "../accounts.ts";
import { ApiFailure, type Endpoint } from "../endpoint.ts";

/**
 * The terminal asks with `deviceCode`, the person confirms `userCode`. No `decision` means that
 * nobody has answered yet. `expiresAt` is in milliseconds here and goes out as an ISO string.
 */
export interface DeviceSignIn {
  deviceCode: string;
  userCode: string;
  clientName: string;
  decision?: "approved" | "denied";
  expiresAt: number;
}

const CODE_LIFETIME_MS = 10 * 60_000;
/**
 * Twenty capitals, so eight of them allow 20^8, or 25.6 billion, codes.
 */
const LETTERS = "BCDFGHJKLMNPQRSTVWXZ";

export const startDeviceSignIn: Endpoint = async ({ request, state }) => {
  const { clientName = "A terminal" } = (await request.json()) as { clientName?: string };
  // Drawn one by one, so letters may repeat. "BCDFGHJK" is shown as "BCDF-GHJK", and the hyphen is
  // part of the code that the page looks up.
  const letters = Array.from({ length: 8 }, () => LETTERS[randomInt(LETTERS.length)]).join("");
  const signIn: DeviceSignIn = {
    deviceCode: randomUUID(),
    userCode: `${letters.slice(0, 4)}-${letters.slice(4)}`,
    clientName,
    expiresAt: Date.now() + CODE_LIFETIME_MS,
  };
  state.deviceSignIns.push(signIn);
  // Built from the request's own address, so the browser is sent to the host that the terminal
  // reached.
  const verificationUri = new URL("/device", request.url).href;
  return {
    deviceCode: signIn.deviceCode,
    userCode: signIn.userCode,
    verificationUri,
    verificationUriComplete: `${verificationUri}?code=${signIn.userCode}`,
    intervalSeconds: 1,
    expiresAt: new Date(signIn.expiresAt).toISOString(),
  };
};

/**
 * The terminal asks again and again until this stops answering 428. Expiry is checked before the
 * decision, so even an approved sign-in ends as "expired_token" once its ten minutes are over.
 */
export const issueDeviceToken: Endpoint = async ({ request, state }) => {
  const { deviceCode } = (await request.json()) as { deviceCode?: string };
  const signIn = state.deviceSignIns.find((known) => known.deviceCode === deviceCode);
  if (!signIn) throw new ApiFailure(404, "Device code not found.");
  if (signIn.expiresAt <= Date.now()) throw new ApiFailure(409, "expired_token");
  if (signIn.decision === "denied") throw new ApiFailure(403, "access_denied");
  if (!signIn.decision) throw new ApiFailure(428, "authorization_pending");
  // A device code is good for one token: asking again after this finds nothing and gets 404.
  state.deviceSignIns = state.deviceSignIns.filter((known) => known !== signIn);
  const expiresAt = readNewExpiry(state);
  const apiKey = { id: randomUUID(), prefix: state.apiKey.slice(0, 4), expiresAt };
  // The token is the key that the server was started with, which readKey takes for OWNER's, hence
  // OWNER's profile.
  return { accessToken: state.apiKey, expiresAt, apiKey, user: readProfile(state, OWNER) };
};

/** The page that the terminal names. Everybody who sees it is taken for the account's owner. */
export const showDevicePage: Endpoint = ({ query, state }) => {
  const signIn = state.deviceSignIns.find(({ userCode }) => userCode === query.get("code"));
  if (!signIn) return createPage("<p>There is no sign-in with this code.</p>");
  if (signIn.decision) return createPage(`<p>The sign-in is ${signIn.decision}.</p>`);
  // The form names no action, so the browser posts it back to this same address and the `code` in
  // the query reaches decideDeviceSignIn.
  return createPage(`<p>A terminal wants to sign in. Does it show this code?</p>
    <h1>${signIn.userCode}</h1>
    <form method="post">
      <button name="decision" value="approved">Yes, sign it in</button>
      <button name="decision" value="denied">No</button>
    </form>`);
};

export const decideDeviceSignIn: Endpoint = async (endpointRequest) => {
  const { request, query, state } = endpointRequest;
  const signIn = state.deviceSignIns.find(({ userCode }) => userCode === query.get("code"));
  const decision = new URLSearchParams(await request.text()).get("decision");
  // Anything but "approved" is a denial, a missing field included. With an unknown code nothing
  // changes, and the page below says that there is no such sign-in.
  if (signIn) signIn.decision = decision === "approved" ? "approved" : "denied";
  return showDevicePage(endpointRequest);
};

function createPage(body: string): Response {
  const page = `<!doctype html><meta charset="utf-8"><title>Sign in</title>${body}`;
  return new Response(page, { headers: { "content-type": "text/html" } });
}
