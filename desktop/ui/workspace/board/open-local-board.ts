/*
 * Opens the board of a local project through the host and keeps one board value current: the
 * result of opening fills it, host events replace parts of it, and after each replacement the
 * whole value goes to onAnswer. The subscriptions are made before the host is asked to open, and
 * what they tell in the meantime waits in a queue. The answered function ends the subscriptions
 * and lets the frame leave, which releases the preview session.
 */
import { translateDesktop, translateOrvantaError } from "@orvanta/shared/i18n";
import type { KanbanOpenResult } from "../../../host/boards/operations.ts";
import { changeStoredValues, type BoardConfigurations } from "./configurations/index.ts";
import type { OpenBoard } from "./open-board-view.tsx";
import { BoardFrame } from "./page/index.ts";

/** The board as it stands now, or why there is none. */
export type LocalBoardAnswer =
  { board: OpenBoard; error?: undefined } | { board?: undefined; error: string };

/** Tells the board of a local project, and every change of it, until the answered function is called. */
export function openLocalBoard(
  projectId: string,
  onAnswer: (answer: LocalBoardAnswer) => void,
): () => void {
  const { orvantaDesktop: host } = window;
  let isWanted = true;
  let sessionId: string | undefined;
  let board: OpenBoard | undefined;
  /** What the host told before the board was here, which may not know it yet. */
  const early: (() => void)[] = [];

  const whenOpen = (tell: () => void) => void (board ? tell() : early.push(tell));
  function change(changes: Partial<OpenBoard>): void {
    board = { ...board!, ...changes };
    onAnswer({ board });
  }

  const subscriptions = [
    host.onKanbanConfigurationStateChanged(({ projectId: changed, ...state }) => {
      if (changed !== projectId) return;
      // The board is read when this runs, not when the event came: an early state is laid over the
      // configurations of the open result and wins over them.
      whenOpen(() => change({ configurations: { ...board!.configurations, ...state } }));
    }),
    host.onKanbanDataSourceRevisionChanged(({ sessionId: told, sourceId, revision }) =>
      whenOpen(() => {
        // Compared only once the board is open. Before that sessionId is still undefined, and
        // every early revision would be dropped.
        if (told !== sessionId) return;
        // The source moves to the end of a new array: tea 1, milk 1 and then tea 2 gives milk 1,
        // tea 2.
        const others = board!.revisions.filter((other) => other.sourceId !== sourceId);
        change({ revisions: [...others, { sourceId, revision }] });
      }),
    ),
  ];
  host
    .openKanban(projectId)
    .then((opened) => {
      ({ sessionId } = opened.preview);
      // Left while it was opening: there is no frame yet that could release the session.
      if (!isWanted) return void host.releaseKanbanPreview(sessionId);
      const { configurations, activeConfigurationId, manifest } = opened;
      // A function, since each change replaces the board: a save must see the configurations as
      // last told.
      const operations = createOperations(projectId, () => board!.configurations);
      // The first change spreads an undefined board, which adds nothing, so all parts are given
      // here.
      change({
        frame: createFrame(opened),
        configurations: {
          params: manifest?.params ?? [],
          configurations,
          activeConfigurationId,
          operations,
        },
        revisions: opened.dataSourceRevisions,
        dataSourceWarning: createMissingSourcesWarning(opened.missingDataSourceIds),
      });
      // Only after the change above, which sets the board that these functions read.
      for (const tell of early) tell();
    })
    .catch((reason: unknown) => {
      if (isWanted) onAnswer({ error: translateOrvantaError(reason) });
    });

  return () => {
    isWanted = false;
    for (const unsubscribe of subscriptions) unsubscribe();
    // Not awaited: the frame stays until its page has had time to save.
    void board?.frame.leave();
  };
}

function createFrame({ preview }: KanbanOpenResult): BoardFrame {
  const { orvantaDesktop: host } = window;
  const { sessionId, nonce, url } = preview;
  return new BoardFrame({
    url,
    nonce,
    carryOut: (call) => host.invokeKanbanBridge(sessionId, nonce, call),
    release: () => void host.releaseKanbanPreview(sessionId),
  });
}

function createMissingSourcesWarning(sourceIds: string[]): OpenBoard["dataSourceWarning"] {
  if (sourceIds.length === 0) return undefined;
  const sources = sourceIds.join(translateDesktop("listSeparator"));
  return { namespace: "desktop", key: "kanbanMissingDataSources", values: { sources } };
}

function createOperations(
  projectId: string,
  readStored: () => BoardConfigurations,
): BoardConfigurations["operations"] {
  const { orvantaDesktop: host } = window;
  return {
    create: () => host.createKanbanConfiguration(projectId),
    duplicate: (id) => host.duplicateKanbanConfiguration(projectId, id),
    rename: (id, name) => host.renameKanbanConfiguration(projectId, id, name),
    remove: (id) => host.deleteKanbanConfiguration(projectId, id),
    select: (id) => host.selectKanbanConfiguration(projectId, id),
    save: (id, changes) =>
      host.saveKanbanConfiguration(projectId, id, changeStoredValues(readStored(), id, changes)),
  };
}
