import { i18n, translateDesktop } from "@orvanta/shared/i18n";
import { createKnowledgeDocumentId } from "@orvanta/shared/knowledge-ids";
import type { KnowledgeDocument, KnowledgeDocumentSummary } from "orvanta";
import { createStore } from "zustand/vanilla";
import type { ApiResponse } from "../../../../server/index.ts";
import { confirmOverwriting } from "../../../../store/index.ts";
import { RequestChannel } from "../../sources/index.ts";
import { mergeDraft } from "./merge-draft.ts";
import type { DocumentDraft, ProjectKnowledgeRepository } from "./knowledge-repository.ts";
import {
  EMPTY_DRAFT,
  hasUnsavedDraft,
  initialKnowledge,
  type KnowledgeState,
} from "./knowledge-state.ts";

const SEARCH_PAGE_SIZE = 200;

/**
 * What the user sees and changes of a project's documents. Of several requests for the same thing only the
 * newest counts, and what the user has typed outlives every reload.
 */
export class KnowledgeBase {
  readonly store = createStore<KnowledgeState>(() => initialKnowledge);
  #repository!: ProjectKnowledgeRepository;
  readonly #lists = new RequestChannel();
  readonly #documents = new RequestChannel();
  readonly #searches = new RequestChannel();
  readonly #mutations = new RequestChannel();
  /** Asked for last; the same is never asked for twice in a row. */
  #requestedCursor: string | undefined;
  /** Since the last save began, which has missed it. */
  #hasWrittenOn = false;
  /** By keys, while a save was under way. */
  #isSaveWanted = false;
  /** The text that the user has begun with, as a text area has it, where a save has found another one since. */
  #overtakenText: string | undefined;

  get #state(): KnowledgeState {
    return this.store.getState();
  }

  #change(changed: Partial<KnowledgeState>): void {
    this.store.setState(changed);
  }

  #setLoading(loading: KnowledgeState["loading"]): void {
    this.#change({ loading: { ...this.#state.loading, ...loading } });
  }

  /** Comes first, and again when the same documents are to be asked for in another way. What was typed stays. */
  connect(repository: ProjectKnowledgeRepository): Promise<void> {
    this.#repository = repository;
    return this.reload();
  }

  /** For a view that goes, or before everything is asked for again. */
  cancel(): void {
    for (const channel of [this.#lists, this.#documents, this.#searches, this.#mutations]) {
      channel.cancel();
    }
    this.#change({ loading: {}, mutation: undefined });
  }

  /** From the first page on. A clean document that is not on it is closed; one with unsaved changes stays. */
  async reload({ readsSelected = true } = {}): Promise<void> {
    const { selectedId } = this.#state;
    this.#requestedCursor = undefined;
    this.#change({ error: undefined, listError: undefined, hasPageFailed: false });
    this.#setLoading({ list: true, more: false });
    const answer = await this.#lists.ask((signal) =>
      this.#repository.listDocuments(undefined, signal),
    );
    if (!answer) return;
    this.#setLoading({ list: false });
    if (!answer.data) {
      const listError = answer.failure || i18n.t("knowledgeLoadFailedFallback");
      return this.#change({ listError, error: listError });
    }
    const { items, ...page } = answer.data;
    this.#change({ documents: items, page });
    if (selectedId === undefined || selectedId !== this.#state.selectedId) return;
    if (hasUnsavedDraft(this.#state)) return;
    if (!items.some(({ id }) => id === selectedId)) this.#close();
    else if (readsSelected) await this.open(selectedId);
  }

  async loadMore(): Promise<void> {
    const { documents, page, loading } = this.#state;
    const cursor = page?.hasMore ? page.nextCursor : undefined;
    const isFree = !loading.list && !loading.more && cursor !== this.#requestedCursor;
    if (!documents?.length || !cursor || !isFree) return;
    this.#requestedCursor = cursor;
    this.#change({ error: undefined, hasPageFailed: false });
    this.#setLoading({ more: true });
    const answer = await this.#lists.ask((signal) =>
      this.#repository.listDocuments(cursor, signal),
    );
    if (!answer) return;
    this.#setLoading({ more: false });
    if (!answer.data) {
      this.#requestedCursor = undefined;
      const error = answer.failure || i18n.t("knowledgeLoadMoreFailed");
      return this.#change({ error, hasPageFailed: true });
    }
    const { items, ...next } = answer.data;
    const known = new Set(documents.map(({ id }) => id));
    const added = items.filter(({ id }) => !known.has(id));
    this.#change({ documents: [...documents, ...added], page: next });
  }

  async open(documentId: string): Promise<void> {
    this.#change({ error: undefined, selectedId: documentId, document: undefined });
    this.#setLoading({ document: true });
    const answer = await this.#documents.ask((signal) =>
      this.#repository.getDocument(documentId, signal),
    );
    if (!answer) return;
    this.#setLoading({ document: false });
    if (answer.data) this.#show(answer.data);
    else this.#change({ error: answer.failure || i18n.t("knowledgeLoadFailedFallback") });
  }

  /**
   * A run may have changed the document since it was read. Without unsaved changes the user sees that, where they are;
   * what they have begun to write stays, and is compared when they save it.
   */
  async readAgain(): Promise<void> {
    const { document, draft, mutation } = this.#state;
    if (!document || mutation || hasUnsavedDraft(this.#state)) return;
    const answer = await this.#documents.ask((signal) =>
      this.#repository.getDocument(document.id, signal),
    );
    // Who can't be answered has lost nothing: a save tells them.
    if (!answer?.data || this.#state.draft !== draft || this.#state.mutation) return;
    const { title, markdown } = answer.data;
    // The blank behind a title may wait for its next word.
    const kept = title === document.title ? draft.title : title;
    this.#show(answer.data, { draft: { title: kept, markdown }, mode: this.#state.mode });
  }

  /** `kept` is what the user goes on with. */
  #show(document: KnowledgeDocument, kept: Partial<KnowledgeState> = {}): void {
    const { id, title, markdown } = document;
    const draft = { title, markdown };
    this.#overtakenText = undefined;
    this.#change({ selectedId: id, document, draft, mode: "preview", ...kept });
  }

  #close(): void {
    this.#documents.cancel();
    this.#change({ selectedId: undefined, document: undefined, draft: EMPTY_DRAFT });
    this.#setLoading({ document: false });
  }

  /** Whoever takes back all that they have written gets what others have, as the editor of files does it. */
  edit(changed: Partial<DocumentDraft>): void {
    this.#hasWrittenOn = true;
    const { document, draft } = this.#state;
    const edited = { ...draft, ...changed };
    if (document && changed.markdown !== undefined && changed.markdown === this.#overtakenText) {
      edited.markdown = document.markdown;
      this.#overtakenText = undefined;
      this.dismissError();
    }
    this.#change({ draft: edited });
  }

  discardDraft(): void {
    const { document } = this.#state;
    if (document) this.edit({ title: document.title, markdown: document.markdown });
  }

  setMode(mode: KnowledgeState["mode"]): void {
    this.#change({ mode });
    if (mode === "edit") void this.readAgain();
  }

  /** What was found belongs to another question now. */
  setQuery(query: string): void {
    this.#change({ query });
    this.#clearSearch();
  }

  #clearSearch(): void {
    this.#searches.cancel();
    this.#change({ searchResult: undefined });
    this.#setLoading({ search: false, moreMatches: false });
  }

  async search(): Promise<void> {
    const query = this.#state.query.trim();
    if (!query || this.#state.loading.search) return;
    this.#clearSearch();
    this.#change({ error: undefined });
    this.#setLoading({ search: true });
    const answer = await this.#searches.ask((signal) =>
      this.#repository.searchDocuments({ query, pageSize: SEARCH_PAGE_SIZE }, signal),
    );
    if (!answer) return;
    this.#setLoading({ search: false });
    if (answer.data) this.#change({ searchResult: answer.data });
    else this.#change({ error: answer.failure || i18n.t("knowledgeSearchFailed") });
  }

  async loadMoreMatches(): Promise<void> {
    const { searchResult: found, loading } = this.#state;
    if (!found?.hasMore || !found.nextCursor || loading.search || loading.moreMatches) return;
    this.#change({ error: undefined });
    this.#setLoading({ moreMatches: true });
    const { query, nextCursor: cursor, matches } = found;
    const pageSize = found.pageSize || SEARCH_PAGE_SIZE;
    const answer = await this.#searches.ask((signal) =>
      this.#repository.searchDocuments({ query, cursor, pageSize }, signal),
    );
    if (!answer) return;
    this.#setLoading({ moreMatches: false });
    if (answer.data) {
      const searchResult = { ...answer.data, matches: [...matches, ...answer.data.matches] };
      this.#change({ searchResult });
    } else {
      this.#change({ error: answer.failure || i18n.t("knowledgeSearchLoadMoreFailed") });
    }
  }

  /**
   * Makes one document, however often that is tried: a server may have made it though nobody has waited for the
   * answer. Each try answers whether it is there.
   */
  createMaker(): (draft: DocumentDraft) => Promise<boolean> {
    let triedId: string | undefined;
    return async (draft) => {
      const input = trimTitle(draft);
      if (!input.title) return false;
      return this.#mutate(
        "create",
        async (signal) => {
          const made = triedId && (await this.#repository.getDocument(triedId, signal)).data;
          if (made) return this.#repository.updateDocument(made.id, input, signal);
          const id = (triedId ??= createKnowledgeDocumentId(input.title));
          return this.#repository.createDocument({ id, ...input }, signal);
        },
        (created) => this.#take(created, input),
      );
    };
  }

  /**
   * A run, or somebody else, may have changed the document since it was opened, and the user may write on while it
   * is saved. Who does that, or saves `whileWriting`, keeps the editor; others see what has become of the document.
   */
  async save({ whileWriting = false } = {}): Promise<void> {
    const { document, draft, mutation } = this.#state;
    if (mutation === "save") this.#isSaveWanted = true;
    if (mutation || !document || !draft.title.trim()) return;
    const { id } = document;
    let input = draft;
    this.#hasWrittenOn = false;
    const isSaved = await this.#mutate(
      "save",
      async (signal) => {
        const stored = await this.#repository.getDocument(id, signal);
        if (stored.errCode !== 0 || !stored.data) return stored;
        const { data } = stored;
        const merge = () => mergeDraft(document, this.#state.draft, data);
        const mayOverwrite = !merge().isContested || (await confirmOverwriting(document.title));
        // Until the question stood there, the user has written on.
        const { merged } = merge();
        if (merged.markdown !== data.markdown) {
          this.#overtakenText ??= document.markdown.replaceAll(/\r\n?/g, "\n");
        }
        this.#change({ document: data, draft: merged });
        if (!mayOverwrite) {
          const values = { files: document.title };
          return { errCode: 409, errMessage: translateDesktop("filesChangedByOthers", values) };
        }
        input = trimTitle(merged);
        return this.#repository.updateDocument(id, input, signal);
      },
      (saved) => {
        const { draft: written, mode } = this.#state;
        const isWriting = whileWriting || this.#hasWrittenOn;
        this.#take(saved, input, isWriting ? { draft: written, mode } : {});
      },
    );
    const isWantedAgain = isSaved && this.#isSaveWanted;
    this.#isSaveWanted = false;
    if (isWantedAgain && hasUnsavedDraft(this.#state)) await this.save({ whileWriting: true });
  }

  async delete(): Promise<void> {
    const { document } = this.#state;
    if (!document) return;
    await this.#mutate(
      "delete",
      (signal) => this.#repository.deleteDocument(document.id, signal),
      () => {
        this.#close();
        void this.reload();
      },
    );
  }

  /** Ends the wait for a change that nobody answers. It may have been made all the same: the list tells. */
  leaveMutation(): void {
    this.#mutations.cancel();
    void this.reload({ readsSelected: false });
    this.#change({ mutation: undefined, error: i18n.t("requestCancelled") });
  }

  dismissError(): void {
    this.#change({ error: undefined });
  }

  /** The store lists it first, so it stays chosen. */
  #take(
    changed: KnowledgeDocument | KnowledgeDocumentSummary,
    { markdown }: DocumentDraft,
    kept?: Partial<KnowledgeState>,
  ): void {
    this.#show("markdown" in changed ? changed : { ...changed, markdown }, kept);
    void this.reload({ readsSelected: false });
  }

  /** Answers whether it was done, with all that follows from it. */
  async #mutate<Data>(
    mutation: NonNullable<KnowledgeState["mutation"]>,
    request: (signal: AbortSignal) => Promise<ApiResponse<Data>>,
    follow: (data: Data) => void,
  ): Promise<boolean> {
    if (this.#state.mutation) return false;
    this.#change({ mutation, error: undefined });
    const answer = await this.#mutations.ask(request);
    if (!answer) return false;
    if (answer.data === undefined) {
      const error = answer.failure || i18n.t("knowledgeOperationFailed");
      this.#change({ mutation: undefined, error });
      return false;
    }
    this.#clearSearch();
    follow(answer.data);
    this.#change({ mutation: undefined });
    return true;
  }
}

function trimTitle(draft: DocumentDraft): DocumentDraft {
  return { ...draft, title: draft.title.trim() };
}
