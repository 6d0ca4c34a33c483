import { create } from "zustand";
import { initialConnection, type ConnectionRecord } from "./connection.ts";
import { initialConversations, type ConversationsRecord } from "./conversations.ts";
import { initialFiles, type FilesRecord } from "./files.ts";
import { initialLayout, type LayoutRecord } from "./layout.ts";
import { createErrorOutput, initialOutput, type OutputRecord } from "./output.ts";
import { initialProjects, type ProjectsRecord } from "./projects.ts";
import { initialRuns, type RunsRecord } from "./runs.ts";

/**
 * Everything that more than one view shows. Only the functions of `store` change it; a view subscribes to
 * the few fields that it shows.
 */
export interface DesktopState
  extends
    ConnectionRecord,
    ProjectsRecord,
    FilesRecord,
    RunsRecord,
    ConversationsRecord,
    LayoutRecord,
    OutputRecord {}

export const useDesktopStore = create<DesktopState>()(() => ({
  ...initialConnection,
  ...initialProjects,
  ...initialFiles,
  ...initialRuns,
  ...initialConversations,
  ...initialLayout,
  ...initialOutput,
}));

export function showError(error: unknown): void {
  useDesktopStore.setState({ output: createErrorOutput(error) });
}

/** Also to be called when the user does something anew: what they could not do before no longer counts. */
export function dismissError(): void {
  useDesktopStore.setState(({ output }) =>
    output.type === "error" ? { output: { type: "empty" } } : {},
  );
}

/** For an error that goes by itself as soon as what it speaks of is mended. */
export function showErrorUntil(isMended: (state: DesktopState) => boolean, error: unknown): void {
  showError(error);
  const { output } = useDesktopStore.getState();
  const stop = useDesktopStore.subscribe((state) => {
    const isShown = state.output === output;
    if (isShown && !isMended(state)) return;
    stop();
    if (isShown) dismissError();
  });
}
