/*
 * Gathers what differs between the history of runs and that of conversations: an icon, message
 * keys and a few switches. `RunShell` picks one look by its `kind` and hands the keys to the
 * translation functions, so the shared components need no texts of their own for either kind.
 * Nothing here is translated yet; the values are keys.
 */
import type { MessageKey } from "@orvanta/shared/i18n";
import { GitBranch, MessageCircle, type LucideIcon } from "lucide-react";

export type HistoryKind = "runs" | "conversations";

/**
 * Names the places where a text is needed, not the messages themselves. Both kinds must fill every
 * place, so a name added here doesn't compile until each look has a key for it.
 */
type TextName =
  | "kind"
  | "rail"
  | "list"
  | "new"
  | "hide"
  | "refreshing"
  | "resize"
  | "dragToResize"
  | "menu"
  | "moreActionsFor"
  | "toolbar"
  | "toolbarNew"
  | "selectWithName"
  | "select"
  | "search"
  | "searchPlaceholder"
  | "clearSearch"
  | "available"
  | "noMatches"
  | "loading"
  | "empty";

interface HistoryLook {
  icon: LucideIcon;
  /** The only one that is not among the common texts. */
  show: MessageKey<"desktop">;
  /**
   * Looked up with the translation function for common texts, while `show` needs the one for
   * desktop texts. The same place may lead to quite different keys: `toolbarNew` is
   * `createNewWorkflow` for runs and `new` for conversations.
   */
  texts: Record<TextName, MessageKey>;
  /** Stands below the entry that begins a new one; without it, the picker has no such entry. */
  newNote?: MessageKey;
  /** Whether the list has room for no more than titles. */
  isTitleOnly?: boolean;
  /** Whether the picker opens the menu of what the sheet shows. */
  hasPickerMenu?: boolean;
}

/**
 * A switch that is left out counts as off: runs have a `newNote` but no picker menu, conversations
 * the reverse. Two places may share a key, as `refreshing` and `loading` do for conversations.
 */
export const HISTORY_LOOKS: Record<HistoryKind, HistoryLook> = {
  runs: {
    icon: GitBranch,
    show: "showRunHistory",
    newNote: "startNewRun",
    texts: {
      kind: "projectTypeWorkflow",
      rail: "historyRailAriaLabel",
      list: "historyListLabel",
      new: "newWorkflow",
      hide: "historyHide",
      refreshing: "historyRefreshing",
      resize: "historyResizeLabel",
      dragToResize: "historyResizeTitle",
      menu: "historyMenuAriaLabel",
      moreActionsFor: "moreActionsFor",
      toolbar: "workflowSelector",
      toolbarNew: "createNewWorkflow",
      selectWithName: "selectWorkflowWithName",
      select: "selectWorkflow",
      search: "searchRunRecords",
      searchPlaceholder: "searchRunRecordsPlaceholder",
      clearSearch: "clearRunRecordSearch",
      available: "availableWorkflows",
      noMatches: "historyNoMatches",
      loading: "historyLoading",
      empty: "historyEmpty",
    },
  },
  conversations: {
    icon: MessageCircle,
    show: "showConversationHistory",
    isTitleOnly: true,
    hasPickerMenu: true,
    texts: {
      kind: "projectTypeConversation",
      rail: "conversations",
      list: "conversationList",
      new: "newConversation",
      hide: "hideConversationList",
      refreshing: "loadingConversation",
      resize: "resizeConversationList",
      dragToResize: "dragResizeConversationList",
      menu: "conversationActions",
      moreActionsFor: "conversationMoreActionsFor",
      toolbar: "conversationSelector",
      toolbarNew: "new",
      selectWithName: "selectConversationWith",
      select: "selectConversation",
      search: "searchConversation",
      searchPlaceholder: "searchLoadedConversations",
      clearSearch: "clearConversationSearch",
      available: "availableConversations",
      noMatches: "noMatchingConversations",
      loading: "loadingConversation",
      empty: "noConversations",
    },
  },
};
