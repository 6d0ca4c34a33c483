import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { useAutoFollowScroll } from "../../../kit/scroll/index.ts";
import type { ConversationMessage } from "../../../model/conversations/index.ts";
import { useEarlierPages, type EarlierPages } from "../earlier-pages.ts";
import { isFocusedRunMessage } from "./focused-run.ts";
import { useGradualCount } from "./use-gradual-count.ts";

/** So many messages are shown at first, and with each step back. */
const PAGE_SIZE = 80;

/** So near to its top, the transcript shows what was said before. */
const AT_TOP_PX = 48;

/** So many messages are shown before those of a run that somebody comes to see. */
const MESSAGES_BEFORE_FOCUS = 4;

interface MessagePagingOptions {
  messages: ConversationMessage[];
  /** Those that the page does not hold yet. */
  earlier?: EarlierPages;
  /** Goes back until this run is shown. */
  focusedRunId?: string;
  follower: Pick<ReturnType<typeof useAutoFollowScroll>, "scrollRef" | "pauseAutoFollow">;
}

/** Shows the end of a conversation, and more of it the further the user goes back. */
export function useMessagePaging(options: MessagePagingOptions) {
  const { messages, earlier, focusedRunId } = options;
  const { scrollRef, pauseAutoFollow } = options.follower;
  const { t } = useTranslation("common");
  const remote = useEarlierPages(earlier, t("loadEarlierMessagesFailed"));
  const pane = useRef<HTMLDivElement>(null);
  const [pages, setPages] = useState(1);
  const focusedPlace = focusedRunId
    ? messages.findIndex((message) => isFocusedRunMessage(message, focusedRunId))
    : -1;
  const focusedCount =
    focusedPlace < 0 ? 0 : messages.length - focusedPlace + MESSAGES_BEFORE_FOCUS;
  const shownPages = Math.max(pages, Math.ceil(focusedCount / PAGE_SIZE));
  const shownCount = Math.min(messages.length, shownPages * PAGE_SIZE);
  const drawnCount = useGradualCount(shownCount);
  const hasHidden = shownCount < messages.length;
  const isGoingBack = shownPages > 1 && drawnCount < shownCount;

  async function showEarlier(): Promise<void> {
    if (!hasHidden && !remote.hasMore) return;
    // The browser keeps in place what is in sight, unless the pane stands at its very top.
    pane.current!.scrollTop ||= 1;
    if (hasHidden || (await remote.load())) setPages(shownPages + 1);
  }

  // Before a run is brought into view: it begins with the end.
  useLayoutEffect(() => {
    scrollRef(pane.current);
    return () => scrollRef(null);
  }, [scrollRef]);
  // Each load that brings messages allows one more.
  const lookForFocus = useEffectEvent(() => void remote.load());
  useEffect(() => {
    if (focusedRunId && focusedPlace < 0) lookForFocus();
  }, [focusedRunId, focusedPlace, messages.length]);
  const isFocusDrawn = focusedPlace >= 0 && focusedPlace >= messages.length - drawnCount;
  useLayoutEffect(() => {
    if (!isFocusDrawn) return;
    pauseAutoFollow();
    pane.current!.querySelector("[data-focused-run]")!.scrollIntoView({ block: "center" });
  }, [isFocusDrawn, focusedRunId, pauseAutoFollow]);

  return {
    pane,
    /** Those that are drawn by now. */
    drawn: messages.slice(messages.length - drawnCount),
    shownCount,
    remote,
    /**
     * Until the last of them are drawn: if what leads to them went before they come, the pane would stand at its
     * very top.
     */
    hasEarlier: hasHidden || remote.hasMore || isGoingBack,
    hasHidden,
    showEarlier,
    showEarlierAtTop(): void {
      const isSettled = drawnCount === shownCount && !remote.isLoading;
      if (isSettled && pane.current!.scrollTop <= AT_TOP_PX) void showEarlier();
    },
  };
}
