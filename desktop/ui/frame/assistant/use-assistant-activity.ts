/*
 * Boils two stores down to two booleans through selectors, so that other changes in either store
 * cause no new render here.
 */
import { useFrame } from "../navigation/index.ts";
import { ASSISTANT_OPENING_KEY } from "./open-assistant.ts";
import { useAssistantPanel } from "./panel-state.ts";

/** What the rail tells of the assistant. */
export function useAssistantActivity() {
  return {
    assistantActive: useAssistantPanel(({ shown }) => shown !== undefined),
    developerAssistantBusy: useFrame(
      ({ projectOpening }) => projectOpening?.key === ASSISTANT_OPENING_KEY,
    ),
  };
}
