import type { OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { DataSourceRevision } from "@orvanta/shared/kanban-project";
import { apiClient } from "../../../server/index.ts";

interface DataRevisions {
  revisions: readonly DataSourceRevision[];
  /** Why they may be out of date. */
  dataSourceWarning?: OrvantaI18nDescriptor;
}

const RECONNECT_MS = 1500;

const createWarning = (
  key:
    | "kanbanRevisionSubscriptionInterrupted"
    | "kanbanRevisionSubscriptionUnavailable"
    | "kanbanRevisionTargetChangedReconnect",
): OrvantaI18nDescriptor => ({ namespace: "common", key });

/**
 * Tells how the data of a board changes on the server, over a stream that is opened again whenever it ends.
 * Settles when the signal is aborted, or when the server has nothing more to tell of this version.
 */
export async function followDataRevisions(
  projectId: string,
  resolvedTarget: string,
  onChange: (change: DataRevisions) => void,
  signal: AbortSignal,
): Promise<void> {
  const end = new AbortController();
  const ended = AbortSignal.any([signal, end.signal]);
  let revisions: readonly DataSourceRevision[] = [];
  const tell = (dataSourceWarning?: OrvantaI18nDescriptor) => {
    // What has come with the last words of a stream is not heard any more.
    if (!ended.aborted) onChange({ revisions, dataSourceWarning });
  };
  const endWith = (warning: OrvantaI18nDescriptor) => {
    tell(warning);
    end.abort();
  };
  const callbacks = {
    onSnapshot(snapshot: { resolvedTarget: string; revisions: DataSourceRevision[] }) {
      if (snapshot.resolvedTarget !== resolvedTarget) {
        return endWith(createWarning("kanbanRevisionTargetChangedReconnect"));
      }
      ({ revisions } = snapshot);
      tell();
    },
    onRevision(revision: DataSourceRevision) {
      const others = revisions.filter(({ sourceId }) => sourceId !== revision.sourceId);
      revisions = [...others, revision];
      tell();
    },
    onUnavailable: () => endWith(createWarning("kanbanRevisionSubscriptionUnavailable")),
  };

  tell();
  while (!ended.aborted) {
    try {
      await apiClient.streamKanbanDataSourceRevisions(projectId, resolvedTarget, callbacks, ended);
    } catch {
      tell(createWarning("kanbanRevisionSubscriptionInterrupted"));
    }
    await pause(RECONNECT_MS, ended);
  }
}

/** Ends early with the signal. */
function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  if (signal.aborted) return Promise.resolve();
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, milliseconds);
    signal.addEventListener("abort", () => (clearTimeout(timer), resolve()), { once: true });
  });
}
