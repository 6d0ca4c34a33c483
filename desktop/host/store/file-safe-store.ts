import type { LocalDesktopStore } from "./local-desktop-store.ts";

type ReadingOperation = Extract<keyof LocalDesktopStore, `${"get" | "list" | "read"}${string}`>;

/**
 * The open database without the operations that add, move or drop references to managed files. Those are had
 * only inside the turns of `HostStore`, because files are deleted between these.
 */
export type FileSafeDesktopStore = Pick<
  LocalDesktopStore,
  | ReadingOperation
  | "noteDeletedConversation"
  | "forgetDeletedConversation"
  | "claimNextWorkflowScheduleFire"
  | "createImmediateWorkflowScheduleFire"
  | "markWorkflowScheduleFireRunning"
  | "finishWorkflowScheduleFire"
  | "reconcileWorkflowScheduleFireForRun"
  | "incrementWorkflowKVRevision"
>;
