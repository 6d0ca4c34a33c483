/** Keeps the assistant's panel in step with what else happens. */
import { DEVELOPER_ASSISTANT_BUILTIN_ID } from "@orvanta/shared/developer-assistant";
import type { BuiltinProjectState } from "../../../host/builtin-projects/types.ts";
import { followBuiltinProject, readOpenTarget, useDesktopStore } from "../../store/index.ts";
import { useFrame } from "../navigation/index.ts";
import { forgetLastPlace } from "../routes/index.ts";
import { describeAssistantPreparation } from "./describe-preparation.ts";
import { ASSISTANT_OPENING_KEY } from "./open-assistant.ts";
import {
  forgetLastAssistantPanel,
  hideAssistantPanel,
  isSameTarget,
  moveAssistantPanel,
  useAssistantPanel,
} from "./panel-state.ts";

/** Called once for each page. */
export function followDeveloperAssistant(): void {
  useDesktopStore.subscribe(followTarget);
  useFrame.subscribe(followTarget);
  window.orvantaDesktop.onBuiltinProjectStateChanged(handleBuiltinProjectState);
}

/** It stands beside what it works on, and nowhere else. A project may get another id meanwhile. */
function followTarget(): void {
  const { shown } = useAssistantPanel.getState();
  if (!shown) return;
  const state = useDesktopStore.getState();
  const { assistantTarget: target } = state;
  const isInWorkspace = useFrame.getState().activeView === "workspace";
  if (!target || !isInWorkspace || !isSameTarget(target, readOpenTarget(state))) {
    hideAssistantPanel();
  } else if (!isSameTarget(target, shown.target)) {
    moveAssistantPanel({ ...shown, target });
  }
}

/** With one of these, the assistant can be opened as it was. */
const READY = ["available", "available_offline", "update_available", "checking"];
/** With one of these, the list of projects may have changed. */
const SETTLED = ["available", "available_offline", "not_installed"];

function handleBuiltinProjectState(state: BuiltinProjectState): void {
  const { id, status } = state;
  if (id === DEVELOPER_ASSISTANT_BUILTIN_ID && !READY.includes(status)) forgetLastAssistantPanel();
  const { projectOpening } = useFrame.getState();
  const detail = describeAssistantPreparation(state);
  if (detail && projectOpening?.key === ASSISTANT_OPENING_KEY) {
    useFrame.setState({ projectOpening: { ...projectOpening, detail } });
  }
  if (SETTLED.includes(status)) void followProjectList(state);
}

async function followProjectList(state: BuiltinProjectState): Promise<void> {
  if (await followBuiltinProject(state)) forgetLastPlace();
}
