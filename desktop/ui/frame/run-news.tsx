import { isDeveloperAssistantProject } from "@orvanta/shared/developer-assistant";
import { translateDesktop } from "@orvanta/shared/i18n";
import { useEffect, useState } from "react";
import { isSameDataOwner } from "../model/connection/index.ts";
import { findSettledRuns, formatRunStatusLabel, type LocalRunRecord } from "../model/runs/index.ts";
import { useDesktopStore, type DesktopState } from "../store/index.ts";
import { useFrame } from "./navigation/index.ts";

/** Long enough to be heard. Whoever reads the page later must not find it at its end. */
const TOLD_MS = 10_000;
const NO_NEWS = { number: 0, text: "" };

/** Tells those who don't see it that a run has ended, failed or asks. Stands in the frame and in every dialog. */
export function RunNews() {
  const [news, setNews] = useState(NO_NEWS);
  useEffect(
    () =>
      useDesktopStore.subscribe((state, before) => {
        // What was told to one user is not there for the next.
        if (!isSameDataOwner(before.connection, state.connection)) setNews(NO_NEWS);
        const settled = findSettledRuns(state, before).filter(
          ({ workflowId, run }) => !isInSight(state, run) && !isBackground(state, workflowId, run),
        );
        if (settled.length === 0) return;
        const text = settled
          .map(({ workflowId, run }) => describe(state, workflowId, run))
          .join("\n");
        setNews(({ number }) => ({ number: number + 1, text }));
      }),
    [],
  );
  useEffect(() => {
    if (!news.text) return;
    const timer = setTimeout(() => setNews({ ...news, text: "" }), TOLD_MS);
    return () => clearTimeout(timer);
  }, [news]);
  return (
    <div role="status" data-unseen>
      {/* The same words are told again only by another element. */}
      <p key={news.number}>{news.text}</p>
    </div>
  );
}

/** Its own view says it there. A conversation shows what a run has answered, but not that it has ended. */
function isInSight(state: DesktopState, { runId, conversationId }: LocalRunRecord): boolean {
  return (
    useFrame.getState().activeView === "workspace" &&
    state.workspaceCenterView === "run" &&
    state.selectedRun?.runId === runId &&
    !conversationId &&
    !document.querySelector("dialog:modal")
  );
}

/** Nobody waits for what a schedule does in another project, as often as every minute. */
function isBackground(
  { selectedWorkflow }: DesktopState,
  workflowId: string,
  { source }: LocalRunRecord,
): boolean {
  return source === "schedule" && workflowId !== selectedWorkflow;
}

function describe({ workflows }: DesktopState, workflowId: string, run: LocalRunRecord): string {
  const { name = workflowId, local } = workflows.find(({ id }) => id === workflowId) ?? {};
  const isAssistant = local && isDeveloperAssistantProject(local);
  return translateDesktop("runNews", {
    project: isAssistant ? translateDesktop("developerAssistantLabel") : name,
    status: formatRunStatusLabel(run.status),
  });
}
