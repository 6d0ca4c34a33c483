/*
 * Lists the stored entries of a project and fetches single ones, over the desktop bridge for local
 * projects and through the API for the others. Both kinds keep one interface and answer with an
 * ApiResponse, so a caller handles pages and failures alike for either.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type {
  LocalWorkflowKVEntryDetail,
  LocalWorkflowKVEntryPage,
  LocalWorkflowKVEntrySummary,
} from "orvanta";
import { apiClient, type ApiResponse } from "../../../server/index.ts";
import { askLocally, askServer, findLocally, type ProjectDataSource } from "../sources/index.ts";

export interface KVBrowserFilters {
  query: string;
  scope: "all" | LocalWorkflowKVEntrySummary["scope"];
  valueType: "all" | LocalWorkflowKVEntrySummary["valueType"];
}

interface ListOptions extends KVBrowserFilters {
  cursor?: string;
  signal: AbortSignal;
}

/** The values that a project's runs have stored. */
export interface ProjectKVRepository {
  listEntries(options: ListOptions): Promise<ApiResponse<LocalWorkflowKVEntryPage>>;
  getEntry(
    entry: LocalWorkflowKVEntrySummary,
    signal: AbortSignal,
  ): Promise<ApiResponse<LocalWorkflowKVEntryDetail>>;
}

const PAGE_SIZE = 30;

export function createProjectKVRepository({
  source,
  projectId,
}: Pick<ProjectDataSource, "source" | "projectId">): ProjectKVRepository {
  return source === "local"
    ? createLocalProjectKVRepository(projectId)
    : createServerProjectKVRepository(projectId);
}

/**
 * Turns "all" into undefined, so that the bridge is given no such filter. Other values pass
 * unchanged: "workflow" stays "workflow".
 */
const unlessAll = <Value extends string>(value: Value) =>
  value === "all" ? undefined : (value as Exclude<Value, "all">);

function createLocalProjectKVRepository(projectId: string): ProjectKVRepository {
  return {
    listEntries({ signal, query, scope, valueType, cursor }) {
      const filters = { query, scope: unlessAll(scope), valueType: unlessAll(valueType) };
      const options = { ...filters, cursor, pageSize: PAGE_SIZE };
      return askLocally(
        () => window.orvantaDesktop.listLocalProjectKVEntries(projectId, options),
        signal,
      );
    },
    // These four fields name the entry. The preview and the size from the list are not sent.
    getEntry({ scope, key, workflowName, conversationId }, signal) {
      const entry = { scope, key, workflowName, conversationId } as Parameters<
        typeof window.orvantaDesktop.getLocalProjectKVEntry
      >[1];
      return findLocally(
        () => window.orvantaDesktop.getLocalProjectKVEntry(projectId, entry),
        `KV entry "${key}" was not found.`,
        signal,
      );
    },
  };
}

/** The server lists what all projects share, but shows none of it. */
function createServerProjectKVRepository(projectId: string): ProjectKVRepository {
  return {
    // Here "all" is sent as it is, unlike on the local side. "global" is sent as "all" too, and
    // the query, type, cursor and signal go along in the options.
    listEntries: ({ scope, ...options }) =>
      askServer(
        apiClient.listWorkflowKVEntries(projectId, {
          ...options,
          scope: scope === "global" ? "all" : scope,
          pageSize: PAGE_SIZE,
        }),
      ),
    // A global entry is answered here with a 400 and a translated message, without a request. The
    // caller sees it as any other failure.
    async getEntry({ scope, key, conversationId }, signal) {
      return scope === "global"
        ? { errCode: 400, errMessage: translateDesktop("kvServerGlobalDetailUnavailable") }
        : askServer(
            apiClient.getWorkflowKVEntry(projectId, { scope, key, conversationId, signal }),
          );
    },
  };
}
