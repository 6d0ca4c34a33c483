import type { KanbanParam, KanbanValues } from "@orvanta/shared/kanban-project";
import type { KanbanConfigurationState } from "../../../../host/store/types.ts";
import type { SaveConfiguration } from "./configuration-drafts.ts";

/** The values that are stored of a configuration, with changes on top. */
export function changeStoredValues(
  { configurations }: KanbanConfigurationState,
  configurationId: string,
  changes: KanbanValues,
): KanbanValues {
  return { ...configurations.find(({ id }) => id === configurationId)?.values, ...changes };
}

/** The parameters of a board with their named values, and what keeps them: this machine or a server. */
export interface BoardConfigurations extends KanbanConfigurationState {
  params: KanbanParam[];
  /**
   * Each settles when the new state is here, and fails with what the user is to read. The signal ends it on a
   * server; this machine always answers.
   */
  operations: {
    create(): Promise<unknown>;
    duplicate(configurationId: string): Promise<unknown>;
    rename(configurationId: string, name: string, signal: AbortSignal): Promise<unknown>;
    remove(configurationId: string, signal: AbortSignal): Promise<unknown>;
    select(configurationId: string): Promise<unknown>;
    save: SaveConfiguration;
  };
}
