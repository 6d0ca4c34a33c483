/**
 * Who the server knows: everybody who names an e-mail address and the one password. Each address is an
 * account with projects of its own. Keys are signed, not kept, so that they outlive the server.
 */
import { createHmac, randomUUID } from "node:crypto";
import { tryParseJson } from "@orvanta/shared/json";
import type { ServerState } from "./state.ts";

export interface AccountProfile {
  userId: string;
  email: string;
  displayName: string;
  avatarUrl?: string;
}

/** A key as it was issued. The account belongs to the address that signed in, whatever it is called later. */
export interface AccountKey {
  id: string;
  userId: string;
  expiresAt: string;
}

/** Owns the key that the server is started with. */
export const OWNER = "you@stand-in.example";

export function issueKey(state: ServerState, userId: string): AccountKey & { secret: string } {
  const key: AccountKey = { id: randomUUID(), userId, expiresAt: readNewExpiry(state) };
  const content = Buffer.from(JSON.stringify(key)).toString("base64url");
  return { ...key, secret: `${content}.${sign(state, content)}` };
}

/** The key that a request carries, unless it has expired or was given up. */
export function readKey(state: ServerState, request: Request): AccountKey | undefined {
  const secret = request.headers.get("authorization")?.replace(/^Bearer /, "") ?? "";
  if (secret === state.apiKey) {
    return { id: "owner", userId: OWNER, expiresAt: readNewExpiry(state) };
  }
  const [content = "", signature] = secret.split(".");
  if (signature !== sign(state, content)) return undefined;
  const key = tryParseJson(Buffer.from(content, "base64url").toString()) as AccountKey;
  const isGood = Date.parse(key.expiresAt) > Date.now() && !state.revokedKeys.has(key.id);
  return isGood ? key : undefined;
}

/** Of a key that is issued now. */
export function readNewExpiry({ keyLifetimeMs }: ServerState): string {
  return new Date(Date.now() + keyLifetimeMs).toISOString();
}

export function readProfile(state: ServerState, userId: string): AccountProfile {
  const name = userId.split("@")[0]!;
  const displayName = name.charAt(0).toUpperCase() + name.slice(1);
  return { userId, email: userId, displayName, ...state.profiles.get(userId) };
}

function sign({ apiKey }: ServerState, content: string): string {
  return createHmac("sha256", apiKey).update(content).digest("base64url");
}
