import { i18n, translateDesktop } from "@orvanta/shared/i18n";
import type { KanbanBridgeCall } from "@orvanta/shared/kanban-project";
import { useEffect, useMemo, useReducer, useRef, useState } from "react";
import type {
  KanbanDataSourceRevision,
  KanbanOpenResult,
} from "../../../host/boards/operations.ts";
import type { KanbanConfigurationState } from "../../../host/store/types.ts";
import type { BoardConfigurations } from "./configurations/index.ts";
import type { OpenBoard } from "./open-board-view.tsx";
import type { BoardPage } from "./page/index.ts";

interface LocalBoard {
  board?: OpenBoard;
  isLoading: boolean;
  error?: string;
  reload(): void;
}

/** One value, so that every page that arrives is shown, if only for a moment: then it is also given back. */
type Loading = { isLoading: true } | { isLoading: false; opened?: OpenedBoard; error?: string };

interface OpenedBoard extends Pick<
  KanbanOpenResult,
  "dataSourceRevisions" | "missingDataSourceIds"
> {
  sessionId: string;
  params: BoardConfigurations["params"];
  page: BoardPage;
}

/** The board of a local project. It is opened anew whenever one of its files has changed. */
export function useLocalBoard(projectId: string, previewRevision: number | undefined): LocalBoard {
  const [loading, setLoading] = useState<Loading>({ isLoading: true });
  const [state, setState] = useState<KanbanConfigurationState>({ configurations: [] });
  const [attempt, reload] = useReducer((count: number) => count + 1, 0);
  /** How often the host has told of new configurations. */
  const changeCount = useRef(0);

  useEffect(
    () =>
      window.orvantaDesktop.onKanbanConfigurationStateChanged(({ projectId: changed, ...next }) => {
        if (changed !== projectId) return;
        changeCount.current += 1;
        setState(next);
      }),
    [projectId],
  );

  useEffect(() => {
    let isWanted = true;
    const countAtStart = changeCount.current;
    setLoading({ isLoading: true });
    window.orvantaDesktop
      .openKanban(projectId)
      .then((result) => {
        const page = createBoardPage(result);
        if (!isWanted) return page.release();
        const { configurations, activeConfigurationId, manifest, preview } = result;
        // What was told meanwhile is at least as new.
        if (changeCount.current === countAtStart) {
          setState({ configurations, activeConfigurationId });
        }
        const { sessionId } = preview;
        const opened = { ...result, sessionId, params: manifest?.params ?? [], page };
        setLoading({ isLoading: false, opened });
      })
      .catch((reason: unknown) => {
        const error = reason instanceof Error ? reason.message : String(reason);
        if (isWanted) setLoading({ isLoading: false, error });
      });
    return () => {
      isWanted = false;
    };
  }, [projectId, previewRevision, attempt]);

  const { opened, error } = loading.isLoading ? {} : loading;
  const sessionId = opened?.sessionId;
  useEffect(
    () =>
      window.orvantaDesktop.onKanbanDataSourceRevisionChanged((changed) => {
        if (changed.sessionId !== sessionId) return;
        setLoading((current) => withRevision(current, changed));
      }),
    [sessionId],
  );

  const operations = useMemo(() => createOperations(projectId), [projectId]);
  const board = opened && {
    page: opened.page,
    revisions: opened.dataSourceRevisions,
    configurations: { params: opened.params, ...state, operations },
    warning: describeMissingSources(opened.missingDataSourceIds),
  };
  return { board, isLoading: loading.isLoading, error, reload };
}

function createBoardPage({ preview }: KanbanOpenResult): BoardPage {
  const { sessionId, nonce, url } = preview;
  return {
    url,
    nonce,
    async carryOut(call: KanbanBridgeCall) {
      if (call.operation === "runtime.getLocale") return i18n.language;
      return window.orvantaDesktop.invokeKanbanBridge(sessionId, nonce, call);
    },
    release: () => void window.orvantaDesktop.releaseKanbanPreview(sessionId),
  };
}

function createOperations(projectId: string): BoardConfigurations["operations"] {
  const { orvantaDesktop: host } = window;
  return {
    create: () => host.createKanbanConfiguration(projectId),
    duplicate: (id) => host.duplicateKanbanConfiguration(projectId, id),
    rename: (id, name) => host.renameKanbanConfiguration(projectId, id, name),
    remove: (id) => host.deleteKanbanConfiguration(projectId, id),
    select: (id) => host.selectKanbanConfiguration(projectId, id),
    save: (id, values) => host.saveKanbanConfiguration(projectId, id, values),
  };
}

function withRevision(loading: Loading, { sourceId, revision }: KanbanDataSourceRevision): Loading {
  if (loading.isLoading || !loading.opened) return loading;
  const { dataSourceRevisions } = loading.opened;
  const others = dataSourceRevisions.filter((other) => other.sourceId !== sourceId);
  const opened = { ...loading.opened, dataSourceRevisions: [...others, { sourceId, revision }] };
  return { ...loading, opened };
}

function describeMissingSources(ids: string[]): string | undefined {
  if (ids.length === 0) return undefined;
  const sources = ids.join(translateDesktop("listSeparator"));
  return translateDesktop("kanbanMissingDataSources", { sources });
}
