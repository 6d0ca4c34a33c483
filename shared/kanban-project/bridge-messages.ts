/**
 * What a board's page and the window around it say to each other, each message with the nonce of the preview:
 * the page has no origin by which it could be known.
 */
import type { KanbanBridgeResult } from "./bridge-errors.ts";
import type { KanbanInjectedConfiguration } from "./values.ts";

/**
 * From the page, when its document has been read, and again after every configuration. A page that is left says it
 * once more, with a true `hasSaved`, when all that it has asked for is answered and it asks for nothing else. The pages
 * of a server that is older have no such field.
 */
export const KANBAN_PREVIEW_READY_MESSAGE = "orvanta:kanban-ready";
export const KANBAN_BRIDGE_REQUEST_MESSAGE = "orvanta:kanban-bridge-request";
/** To the page. */
export const KANBAN_BRIDGE_RESPONSE_MESSAGE = "orvanta:kanban-bridge-response";
export const KANBAN_CONFIGURATION_MESSAGE = "orvanta:kanban-configuration";
export const KANBAN_DATA_SOURCE_REVISION_MESSAGE = "orvanta:kanban-data-source-revision";

/** The event that tells the page's own scripts of another configuration. */
export const KANBAN_CONFIGURATION_CHANGE_EVENT = "orvanta:kanban-configuration-change";

export const KANBAN_BRIDGE_MAX_PENDING_REQUESTS = 16;
export const KANBAN_BRIDGE_REQUEST_TIMEOUT_MS = 15_000;

/** A revision is any text; another one means that the source has other data now. */
export interface DataSourceRevision {
  sourceId: string;
  revision: string;
}

export type KanbanHostMessage = { nonce: string } & (
  | { type: typeof KANBAN_CONFIGURATION_MESSAGE; configuration: KanbanInjectedConfiguration }
  | ({ type: typeof KANBAN_DATA_SOURCE_REVISION_MESSAGE } & DataSourceRevision)
  | ({ type: typeof KANBAN_BRIDGE_RESPONSE_MESSAGE; requestId: string } & KanbanBridgeResult)
);
