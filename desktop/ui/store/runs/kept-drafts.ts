/** What is half written outlives its page: the host keeps it for the next one, until the application ends. */
import { parseArgs } from "../../model/params/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import { pickLocalDrafts } from "../record/local-drafts.ts";
import { isLocalQuestion, noteStartedFiles, wasStartedWithFiles } from "./entered-values.ts";

interface KeptDrafts extends Pick<
  DesktopState,
  "conversationDrafts" | "entrypointDrafts" | "questionDrafts"
> {
  /** Those in the forms that runs have had. */
  startedFiles: string[];
}

const PAUSE_MS = 300;

/** Called once for each page, before anything can be written in it. */
export async function takeOverDrafts(): Promise<void> {
  const kept = await window.orvantaDesktop.readDrafts();
  if (kept) {
    const { startedFiles, ...drafts } = JSON.parse(kept) as KeptDrafts;
    noteStartedFiles(startedFiles);
    useDesktopStore.setState(drafts);
  }
  let timer: ReturnType<typeof setTimeout> | undefined;
  useDesktopStore.subscribe((state, before) => {
    const isUnchanged =
      state.conversationDrafts === before.conversationDrafts &&
      state.entrypointDrafts === before.entrypointDrafts &&
      state.questionDrafts === before.questionDrafts;
    if (isUnchanged) return;
    clearTimeout(timer);
    timer = setTimeout(handOver, PAUSE_MS);
  });
  // Nobody waits for it here, but what is sent now still arrives.
  window.addEventListener("beforeunload", handOver);
}

function handOver(): void {
  const state = useDesktopStore.getState();
  const { conversationDrafts, entrypointDrafts } = pickLocalDrafts(state);
  const drafts: KeptDrafts = {
    conversationDrafts: Object.fromEntries(
      // The files that a message waits for don't reach the next page.
      Object.entries(conversationDrafts).map(([id, draft]) => [id, { ...draft, isSending: false }]),
    ),
    entrypointDrafts,
    questionDrafts: Object.fromEntries(
      Object.entries(state.questionDrafts).filter(([key]) => isLocalQuestion(key)),
    ),
    startedFiles: Object.values(entrypointDrafts)
      .flatMap(({ argsText }) => parseArgs(argsText))
      .filter(wasStartedWithFiles),
  };
  void window.orvantaDesktop.keepDrafts(JSON.stringify(drafts));
}
