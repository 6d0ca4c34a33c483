import type { KanbanValues } from "@orvanta/shared/kanban-project";
import type { KanbanConfigurationSnapshot } from "../../boards/index.ts";

/** The configurations of the board that the assistant works on. Each change answers how they stand after it. */
export interface BoardConfigurations {
  loadKanbanConfiguration(): Promise<KanbanConfigurationSnapshot>;
  createKanbanConfiguration(
    changes: KanbanConfigurationChanges,
  ): Promise<KanbanConfigurationSnapshot & { configurationId: string }>;
  updateKanbanConfiguration(
    configurationId: string,
    changes: KanbanConfigurationChanges,
  ): Promise<KanbanConfigurationSnapshot>;
  deleteKanbanConfiguration(configurationId: string): Promise<KanbanConfigurationSnapshot>;
}

interface KanbanConfigurationChanges {
  name?: string;
  /** The changed ones alone. */
  values?: KanbanValues;
}
