import { MessageCircle } from "lucide-react";
import { useMemo, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { formatDesktopDateTime } from "../../../kit/dates/index.ts";
import { EmptyState, LoadingState } from "../../../kit/states/index.ts";
import {
  formatConversationDisplayTitle,
  readEditableConversationTitle,
} from "../../../model/conversations/index.ts";
import { formatRunStatusLabel } from "../../../model/runs/index.ts";
import {
  createConversation,
  deleteConversation,
  openConversation,
  renameConversation,
  useDesktopStore,
  type ConversationPlace,
} from "../../../store/index.ts";
import type { History, HistoryMenu } from "../../run-shell/index.ts";
import { useEarlierPages, type EarlierPages } from "../earlier-pages.ts";
import { createConversationLineReader, type ConversationLine } from "./conversation-lines.ts";
import { ConversationMenuItems } from "./conversation-menu-items.tsx";
import { ConversationState } from "./conversation-state.tsx";
import { EarlierConversations } from "./earlier-conversations.tsx";
import { RenameDialog } from "./rename-dialog.tsx";
import { useListPages } from "./use-list-pages.ts";

/** How much room the menu of an entry keeps below the pointer. */
const MENU_HEIGHT = 172;

interface ConversationHistoryOptions {
  place: ConversationPlace;
  conversationId?: string;
  /** Conversations that the page does not hold yet. */
  earlier?: EarlierPages;
  /** Shows the conversation alone, with a way back to the others. */
  back?: { label?: string; onBack(): void };
}

interface ConversationHistory {
  history: History;
  /** Of the conversation that the sheet shows. */
  title: string;
  /** What is open in front of the list. */
  dialog: ReactNode;
}

/** The list of a place's conversations, and what the user can do with them. */
export function useConversationHistory(options: ConversationHistoryOptions): ConversationHistory {
  const { place, conversationId, earlier, back } = options;
  const { t } = useTranslation("common");
  const readLines = useMemo(() => createConversationLineReader(place), [place]);
  const lines = useDesktopStore(useShallow(readLines));
  const isRead = useDesktopStore((state) => state.localDesktopStateHydrated);
  const remote = useEarlierPages(earlier, t("loadEarlierConversationsFailed"));
  const { shownCount, showNextPage } = useListPages(lines, place, conversationId);
  const [renamedId, setRenamedId] = useState<string>();
  const find = (id?: string) => lines.find((line) => line.id === id);
  const [current, renamed] = [find(conversationId), find(renamedId)];
  const hasHidden = shownCount < lines.length;
  const hasMore = !back && (hasHidden || remote.hasMore);

  async function showMore(): Promise<void> {
    if (hasHidden || (await remote.load())) showNextPage();
  }

  const createEntry = (line: ConversationLine) => ({
    id: line.id,
    title: formatConversationDisplayTitle(line),
    facts: [
      formatDesktopDateTime(line.changedAt) ?? "",
      t("messageCount", { count: line.messageCount }),
    ],
    state: line.isWaiting ? formatRunStatusLabel("waiting_for_input") : undefined,
    isBusy: line.isRunning && !line.isWaiting,
    end: <ConversationState {...line} />,
  });
  const menu: HistoryMenu = {
    height: MENU_HEIGHT,
    renderItems: ({ id }) => (
      <ConversationMenuItems
        place={place}
        conversation={find(id)!}
        onRename={() => setRenamedId(id)}
      />
    ),
    removal: {
      label: t("delete"),
      title: t("deleteConversation"),
      closeLabel: t("closeDeleteConversation"),
      describe: ({ id, title }) =>
        [
          t("deleteConversationConfirm", { title }),
          t("deletedConversationRunsStay"),
          ...(find(id)?.isRunning ? [t("deletedConversationRunGoesOn")] : []),
        ].join(" "),
      canRemove: () => true,
      onRemove: (id) => deleteConversation(id, place),
    },
  };
  const absence = t(back ? "locatingConversation" : "noConversations");
  return {
    title: formatConversationDisplayTitle(current ?? {}),
    history: {
      entries: (back ? lines.filter((line) => line === current) : lines.slice(0, shownCount)).map(
        createEntry,
      ),
      selectedId: conversationId,
      onSelect: (id) => void openConversation(id, place),
      onNew: back ? back.onBack : () => createConversation(place),
      backLabel: back && (back.label ?? t("backToList")),
      isLoading: !isRead || remote.isLoading,
      whenEmpty: isRead ? (
        <EmptyState isNote icon={<MessageCircle />} title={absence} />
      ) : (
        <LoadingState isNote title={t("loadingConversation")} />
      ),
      emptyNote: isRead ? absence : undefined,
      onEndReached: hasMore ? () => void showMore() : undefined,
      pager: hasMore && (
        <EarlierConversations
          shownCount={shownCount}
          total={lines.length}
          remote={remote}
          onLoad={() => void showMore()}
        />
      ),
      menu,
    },
    dialog: renamed && (
      <RenameDialog
        title={readEditableConversationTitle(renamed)}
        onCancel={() => setRenamedId(undefined)}
        onRename={(title) => {
          setRenamedId(undefined);
          renameConversation(renamed.id, title, place);
        }}
      />
    ),
  };
}
