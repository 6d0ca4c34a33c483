/*
 * Exercises the knowledge base through its public methods and checks the state in its store. The
 * first tests use an in-memory repository whose answers can be delayed, failed or replaced, which
 * makes the order of overlapping requests controllable. The later ones run against an example
 * application with a signed-in store, some of them for both the local and the server source.
 * Between them they cover paging, drafts that survive reloads, merging on save, and creation that
 * can be repeated.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { openExample } from "@orvanta/testing/application";
import type { KnowledgeDocument } from "orvanta";
import { startSignedInStore } from "@orvanta/testing/store";
import {
  createProjectKnowledgeRepository,
  hasUnsavedDraft,
  KnowledgeBase,
  type ProjectKnowledgeRepository,
} from "./index.ts";

// The assertions compare error messages word for word, so the language has to be fixed before any
// test runs.
initI18n({ preference: "en" });

const success = <Data>(data: Data) => ({ errCode: 0, errMessage: "", data });

/** 45 documents in pages of 20, the newest first; each answer can be changed by the test. */
async function openFake(changes: Partial<ProjectKnowledgeRepository> = {}) {
  const documents = Array.from({ length: 45 }, (_, number): KnowledgeDocument => {
    const time = "2026-12-30T10:00:00.000Z";
    const text = String(number);
    return { id: text, title: text, markdown: text, createdAt: time, updatedAt: time };
  });
  const asked: (string | undefined)[] = [];
  let fails = false;
  const repository = {
    async listDocuments(cursor) {
      asked.push(cursor);
      // The flag is taken and reset before answering, so one call to failNext spoils a single list
      // request.
      const hasFailed = fails;
      fails = false;
      // A success without what was asked for is none.
      if (hasFailed) return { errCode: 0, errMessage: "" };
      // The cursor is the index at which the page starts. Cursor "40" gives end 60, so the slice
      // holds the last 5 documents and hasMore is false.
      const end = Number(cursor ?? 0) + 20;
      const items = documents.slice(end - 20, end).map((document) => ({
        ...document,
        markdownPreview: document.markdown,
      }));
      return success({ items, hasMore: end < 45, nextCursor: String(end), total: 45 });
    },
    getDocument: async (id) => success(documents.find((document) => document.id === id)!),
    ...changes,
  } as ProjectKnowledgeRepository;
  const base = new KnowledgeBase();
  // Connecting loads the first page, so each test starts with documents 0 to 19 listed and one
  // undefined cursor in `asked`.
  await base.connect(repository);
  return { base, repository, asked, failNext: () => void (fails = true) };
}

test("what is typed outlives a reload; a clean document that is not listed any more is closed", async () => {
  const { base } = await openFake();
  const state = () => base.store.getState();
  // Document 30 is outside the first page, which is what a reload checks the selection against.
  await base.open("30");
  base.edit({ title: "typed" });
  await base.reload();
  assert.deepEqual([state().selectedId, state().draft.title], ["30", "typed"]);
  base.discardDraft();
  await base.reload();
  assert.deepEqual([state().selectedId, hasUnsavedDraft(state())], [undefined, false]);
});

test("a page is asked for once, and again after it has failed", async () => {
  const { base, asked, failNext } = await openFake();
  failNext();
  // The second call returns at once, because the first has already noted the cursor and set the
  // loading flag before it waits.
  await Promise.all([base.loadMore(), base.loadMore()]);
  assert.equal(base.store.getState().error, "Failed to load more knowledge base documents.");
  await base.loadMore();
  await base.loadMore();
  await base.loadMore();
  // After the first page, "20" fails and is asked for again, then comes "40". The last loadMore
  // sends nothing, as there are no more pages.
  assert.deepEqual(asked, [undefined, "20", "20", "40"]);
  assert.equal(base.store.getState().documents?.length, 45);
});

test("of two documents that are opened, the later one is shown, whichever comes first", async () => {
  const waiting: (() => void)[] = [];
  const { base } = await openFake({
    async getDocument(id) {
      await new Promise<void>((resolve) => waiting.push(resolve));
      return success({ id, title: id, markdown: "", createdAt: "", updatedAt: "" });
    },
  });
  const opened = [base.open("1"), base.open("2")];
  // Answers the second request first; the late answer to the first must then change neither the
  // document nor the loading flag.
  waiting[1]!();
  await opened[1];
  waiting[0]!();
  await opened[0];
  const { document, loading } = base.store.getState();
  assert.deepEqual([document?.id, loading.document], ["2", false]);
});

test("a document that is read again changes until the user has written something", async () => {
  let reads = 0;
  const { base } = await openFake({
    getDocument: async (id) =>
      success({ id, title: id, markdown: `read ${++reads}`, createdAt: "", updatedAt: "" }),
  });
  const readTexts = () => {
    const { document, draft, mode } = base.store.getState();
    return [document?.markdown, draft.markdown, mode];
  };
  await base.open("1");
  // Entering edit mode reads the document again by itself. That is read 2, which is why the
  // explicit call below yields read 3.
  base.setMode("edit");
  base.edit({ title: "1 " });
  await base.readAgain();
  assert.deepEqual(readTexts(), ["read 3", "read 3", "edit"]);
  assert.equal(base.store.getState().draft.title, "1 ", "Another word may follow.");
  // The draft changes while this read is under way, so its answer is dropped and the document
  // stays at read 3.
  const answered = base.readAgain();
  base.edit({ markdown: "mine" });
  await answered;
  assert.deepEqual(readTexts(), ["read 3", "mine", "edit"]);
});

test("whoever writes on while a document is saved keeps text and editor, and can save again at once", async () => {
  let stored = { id: "1", title: "1", markdown: "", createdAt: "", updatedAt: "" };
  const { base } = await openFake({
    async getDocument() {
      // Types during the read that a save makes before writing. The merge takes the draft as it is
      // after that read, so "ab" is sent and not "a".
      if (state().mutation && stored.markdown === "") type("b");
      return success(stored);
    },
    async updateDocument(_id, draft) {
      stored = { ...stored, ...draft };
      if (draft.markdown === "ab") {
        type("c");
        // A save is already running, so this call merely notes that another is wanted. It follows
        // once the first has finished and stores "abc".
        void base.save({ whileWriting: true });
      }
      return success(stored);
    },
  });
  // The fakes above use these constants, which works because openFake lists documents but opens
  // none.
  const state = () => base.store.getState();
  const type = (text: string) => base.edit({ markdown: state().draft.markdown + text });
  await base.open("1");
  base.setMode("edit");
  type("a");
  await base.save();
  assert.deepEqual([stored.markdown, state().draft.markdown, state().mode], ["abc", "abc", "edit"]);
  type("d");
  // Nothing is typed during this save, so the editor gives way to the preview.
  await base.save();
  assert.deepEqual([stored.markdown, state().mode], ["abcd", "preview"]);
});

test("a save leaves alone what a run has written meanwhile, and asks where both have", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openExample(store.application, "turnstile");
  for (const source of ["local", "server"] as const) {
    const repository = createProjectKnowledgeRepository({ source, projectId: id });
    // Two bases on one repository act as two users: they share the stored documents but not their
    // drafts.
    const [mine, theirs] = [new KnowledgeBase(), new KnowledgeBase()];
    const state = () => mine.store.getState();
    await mine.connect(repository);
    await mine.createMaker()({ title: "Gate", markdown: "It squeaks." });
    const documentId = state().selectedId!;
    const change = async (changed: { title?: string; markdown?: string }) => {
      await theirs.connect(repository);
      await theirs.open(documentId);
      theirs.edit(changed);
      await theirs.save();
    };
    await change({ markdown: "It is oiled." });
    // Each side has changed a different field, so the save merges both without a question.
    mine.edit({ title: "The gate" });
    await mine.save();
    assert.deepEqual(state().draft, { title: "The gate", markdown: "It is oiled." }, source);

    await change({ title: "The old gate", markdown: "It is painted." });
    mine.edit({ markdown: "It is gree" });
    // Answers the question about overwriting. It types on before it refuses, and that last text
    // has to survive in the draft.
    store.answer = () => {
      mine.edit({ markdown: "It is green" });
      return false;
    };
    await mine.save();
    assert.equal(state().draft.markdown, "It is green");
    assert.match(state().error!, /^Another program has changed The gate\. Undo your own changes/);
    // This is the text the user began with, before the other side's change. Returning to it counts
    // as taking back one's own changes, so the draft takes the stored text instead.
    mine.edit({ markdown: "It is oiled." });
    assert.equal(state().draft.markdown, "It is painted.");
    mine.edit({ markdown: "It is green." });
    // The refused save has already made the painted version the base for comparison, so the next
    // save finds no conflict.
    store.answer = () => assert.fail("What they know by now isn't asked again.");
    await mine.save();
    assert.deepEqual(state().draft, { title: "The old gate", markdown: "It is green." });
  }
});

test("a document is made once, also when nobody has waited for the server's answer", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openExample(store.application, "turnstile");
  const repository = createProjectKnowledgeRepository({ source: "server", projectId: id });
  const base = new KnowledgeBase();
  // The server creates the document, but the wait is ended before its answer gets back to the
  // base, so the first try reports false.
  const makeUnheard: typeof repository.createDocument = async (input, signal) => {
    const answer = await repository.createDocument(input, signal);
    base.leaveMutation();
    return answer;
  };
  await base.connect({ ...repository, createDocument: makeUnheard });
  const make = base.createMaker();
  assert.equal(await make({ title: "Gate", markdown: "It squeaks." }), false);
  // The same maker remembers the id it tried. It finds that document and updates it, where a new
  // maker would create a second one.
  assert.equal(await make({ title: "The gate", markdown: "It squeaks often." }), true);
  await base.reload();
  const { documents, document } = base.store.getState();
  assert.deepEqual(
    documents?.map(({ title }) => title),
    ["The gate"],
  );
  assert.equal(document?.markdown, "It squeaks often.");
});

test("documents of this machine and of a server are written, found and deleted alike", async (t) => {
  const store = await startSignedInStore(t);
  const { id } = await openExample(store.application, "turnstile");
  for (const source of ["local", "server"] as const) {
    const base = new KnowledgeBase();
    await base.connect(createProjectKnowledgeRepository({ source, projectId: id }));
    const state = () => base.store.getState();
    assert.equal(
      await base.createMaker()({ title: " Gate ", markdown: "It\nsqueaks.\nOften." }),
      true,
    );
    assert.deepEqual([state().draft.title, state().error, source], ["Gate", undefined, source]);
    base.edit({ markdown: "It\nsqueaks loudly.\nOften." });
    await base.save();
    assert.equal(hasUnsavedDraft(state()), false);
    // Opening reads from the repository, so the next check is on what was stored and not on the
    // draft.
    await base.open(state().selectedId!);
    assert.equal(state().document?.markdown, "It\nsqueaks loudly.\nOften.");
    // The capitals check that case is ignored. The match is the second line, so the line before it
    // is "It".
    base.setQuery("LOUD");
    await base.search();
    const [match] = state().searchResult!.matches;
    assert.deepEqual([match?.title, match?.before[0]?.content], ["Gate", "It"]);
    await base.delete();
    // Deleting starts a reload without waiting for it; this one is awaited so that the list is
    // settled before the check.
    await base.reload();
    assert.deepEqual(state().documents, []);
  }
});
