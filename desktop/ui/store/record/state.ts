import { translateOrvantaError } from "@orvanta/shared/i18n";
import { create } from "zustand";
import { initialConnection, type ConnectionRecord } from "./connection.ts";
import { initialConversations, type ConversationsRecord } from "./conversations.ts";
import { initialFiles, type FilesRecord } from "./files.ts";
import { initialLayout, type LayoutRecord } from "./layout.ts";
import { initialOutput, type DesktopOutput, type OutputRecord } from "./output.ts";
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

/**
 * The one way to tell the user of an error, in one update with what else it changes. Call what is given back when
 * the error no longer holds: it leaves alone whatever is shown in its place by then.
 */
export function showError(
  error: unknown,
  errCode = -1,
  {
    data,
    change,
    isFinal,
  }: { data?: unknown; change?: Partial<DesktopState>; isFinal?: boolean } = {},
): () => void {
  const errMessage = translateOrvantaError(error);
  const output = {
    type: "error",
    errCode,
    errMessage,
    ...(data !== undefined && { data }),
    ...(isFinal && { isFinal }),
  } as DesktopOutput;
  useDesktopStore.setState({ ...change, output });
  return () => {
    if (useDesktopStore.getState().output === output) dismissError();
  };
}

/** Also to be called when the user does something anew: what they could not do before no longer counts. */
export function dismissError(): void {
  useDesktopStore.setState(({ output }) =>
    output.type === "error" ? { output: { type: "empty" } } : {},
  );
}

/** For when all is read again that could not be read before. */
export function dismissReadingError(): void {
  const { output } = useDesktopStore.getState();
  if (output.type === "error" && !output.isFinal) dismissError();
}

/** For an error that goes by itself as soon as what it speaks of is mended. */
export function showErrorUntil(
  isMended: (state: DesktopState) => boolean,
  error: unknown,
  change?: Partial<DesktopState>,
): void {
  const takeBack = showError(error, -1, { change });
  const { output } = useDesktopStore.getState();
  const stop = useDesktopStore.subscribe((state) => {
    if (state.output === output && !isMended(state)) return;
    stop();
    takeBack();
  });
}
