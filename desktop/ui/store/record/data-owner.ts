import { isSameDataOwner } from "../../model/connection/index.ts";
import { useDesktopStore } from "./state.ts";

/**
 * Notes whose data the server shows, before a wait. Afterwards the function tells whether it is still theirs, also
 * when they have signed in anew: what was begun for one user is neither shown to another nor sent with their key.
 */
export function noteDataOwner(): () => boolean {
  const { connection } = useDesktopStore.getState();
  return () => isSameDataOwner(connection, useDesktopStore.getState().connection);
}
