import { useState } from "react";
import type { ConversationPlace } from "../../../store/index.ts";
import type { ConversationLine } from "./conversation-lines.ts";

/** So many conversations are shown at first, and with each step back. */
const PAGE_SIZE = 20;

/** How much of the list is shown. The current conversation is always among it. */
export function useListPages(
  lines: ConversationLine[],
  place: ConversationPlace,
  conversationId?: string,
) {
  const [state, setState] = useState({ place, pages: 1 });
  const lastPage = Math.max(1, Math.ceil(lines.length / PAGE_SIZE));
  const currentPlace = lines.findIndex(({ id }) => id === conversationId);
  const currentPage = Math.ceil((currentPlace + 1) / PAGE_SIZE);
  const kept = state.place === place ? Math.min(state.pages, lastPage) : 1;
  const pages = Math.max(kept, currentPage);
  // What was shown stays shown when another conversation is chosen.
  if (state.place !== place || state.pages < pages) setState({ place, pages });
  return {
    shownCount: Math.min(lines.length, pages * PAGE_SIZE),
    showNextPage: () => setState({ place, pages: pages + 1 }),
  };
}
