/*
 * Binds a search field to the query in the store of the base. Typing only stores the text; the
 * search starts on Enter, and a ring takes the place of the key hint while it runs.
 */
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { SearchField } from "../../../kit/controls/index.ts";
import { isComposing } from "../../../kit/focus/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { KnowledgeBase } from "./base/index.ts";

export function SearchBox({ base }: { base: KnowledgeBase }) {
  const { t } = useTranslation("common");
  const query = useStore(base.store, (state) => state.query);
  const isSearching = useStore(base.store, ({ loading }) => loading.search);
  return (
    <SearchField
      value={query}
      placeholder={t("searchDocumentPlaceholder")}
      aria-label={t("searchKnowledgeDocument")}
      hint={isSearching ? <Ring aria-label={t("searchingKnowledgeBase")} /> : "Enter"}
      onChange={(event) => base.setQuery(event.target.value)}
      onKeyDown={(event) => {
        // While an input method is composing, Enter accepts the suggested characters and must not
        // start a search.
        if (event.key === "Enter" && !isComposing(event.nativeEvent)) void base.search();
      }}
    />
  );
}
