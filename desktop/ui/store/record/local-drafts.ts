import { isServerScopeKey } from "../../model/projects/index.ts";
import type { DesktopState } from "./state.ts";

/** What is written for projects of this machine. The rest belongs to a user of the server, and ends with them. */
export function pickLocalDrafts(
  state: DesktopState,
): Pick<DesktopState, "conversationDrafts" | "entrypointDrafts"> {
  const { serverConversations, conversationDrafts, entrypointDrafts } = state;
  const sessions = Object.values(serverConversations).flatMap(({ sessions }) => sessions);
  const onServer = new Set(sessions.map(({ conversationId }) => conversationId));
  return {
    conversationDrafts: Object.fromEntries(
      Object.entries(conversationDrafts).filter(
        ([conversationId]) => !onServer.has(conversationId),
      ),
    ),
    entrypointDrafts: pickLocalScopes(entrypointDrafts),
  };
}

export function pickLocalScopes<Value>(values: Record<string, Value>): Record<string, Value> {
  return Object.fromEntries(Object.entries(values).filter(([scope]) => !isServerScopeKey(scope)));
}
