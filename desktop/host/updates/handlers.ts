/*
 * Passes the page's update calls on to the one controller that HostUpdates keeps. The first call
 * has it created, and calls arriving meanwhile wait for the same promise.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { HostUpdates } from "./host-updates.ts";
import type { UpdateOperations } from "./operations.ts";

export function createUpdateHandlers({
  updates,
}: {
  updates: HostUpdates;
}): RoomHandlers<UpdateOperations> {
  return {
    getDesktopUpdateState: async () => (await updates.getController()).getState(),
    checkForDesktopUpdate: async () => (await updates.getController()).checkForUpdates(),
    downloadDesktopUpdate: async () => (await updates.getController()).downloadUpdate(),
    installDesktopUpdate: async () => (await updates.getController()).installUpdate(),
  };
}
