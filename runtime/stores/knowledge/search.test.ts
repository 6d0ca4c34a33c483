/*
 * Tries out searching and reading lines through the functions that index.ts exports, with
 * documents made by createLibrary in a new context for each test. Documents created later are
 * listed first, which is why matches in "d1" are expected ahead of those in "d0". Refusals are
 * compared by their full message, so a change of wording in the checks shows up here.
 */
import assert from "node:assert/strict";
import { test } from "node:test";

import {
  createKnowledgeDocument,
  readKnowledgeDocumentLines,
  searchKnowledgeDocuments,
} from "./index.ts";
import { createTestContext } from "./context.testing.ts";
import type { KnowledgeDocumentSearchInput } from "./types.ts";

/** Documents named "d0", "d1" and so on, with these texts. */
async function createLibrary(...texts: string[]) {
  const context = createTestContext();
  // Created one after another, not at once, so that the order of the list is certain: the last
  // text comes first.
  for (const [index, markdown] of texts.entries()) {
    await createKnowledgeDocument(context, { id: `d${index}`, title: `Text ${index}`, markdown });
  }
  return context;
}

test("a search finds lines in any letter case, with the lines around them", async () => {
  const context = await createLibrary(
    "one\r\nALPHA alpha\r\ntwo\rthree\nfour",
    "Alpha\nbeta",
    "gamma",
  );
  assert.deepEqual(
    await searchKnowledgeDocuments(context, { query: " Alpha ", beforeLines: 2, afterLines: 1 }),
    {
      query: "Alpha",
      documentsSearched: 3,
      totalMatches: 2,
      matchesTruncated: false,
      maxMatches: 200,
      pageSize: 200,
      hasMore: false,
      matches: [
        {
          documentId: "d1",
          title: "Text 1",
          lineNumber: 1,
          line: "Alpha",
          before: [],
          after: [{ lineNumber: 2, content: "beta" }],
        },
        {
          documentId: "d0",
          title: "Text 0",
          lineNumber: 2,
          line: "ALPHA alpha",
          before: [{ lineNumber: 1, content: "one" }],
          after: [{ lineNumber: 3, content: "two\rthree" }],
        },
      ],
    },
  );
  // A named document counts as searched even though "gamma" gives no match.
  const { documentsSearched } = await searchKnowledgeDocuments(context, {
    query: "alpha",
    documentId: "d2",
  });
  assert.equal(documentsSearched, 1);
});

test("a search finds what looks the same, and nothing in the letters of a picture", async () => {
  // In turn: a no-break space followed by a plain one, curly quotes, a full-width colon, and an
  // embedded picture whose data happens to contain "API/say".
  const lines = [
    "The\u00a0 gate squeaks",
    "We don’t oil it, “never”",
    "价格：100",
    "![An API](data:image/png;base64,iVBORwAPI/say=) of Ours",
  ];
  const context = await createLibrary(lines.join("\n"));
  // The number is the position in lines of the one line expected; undefined expects no match. The
  // last three queries take the text before the picture data, the text after it, and the data
  // itself.
  for (const [query, place] of [
    ["the gate", 0],
    ["don't", 1],
    ["DON’T OIL", 1],
    ['"never"', 1],
    ["价格:100", 2],
    ["an api", 3],
    [") of ours", 3],
    ["api/say", undefined],
  ] as const) {
    const { matches } = await searchKnowledgeDocuments(context, { query });
    assert.deepEqual(
      matches.map(({ line }) => line),
      place === undefined ? [] : [lines[place]],
      query,
    );
  }
});

test("the pages of a search show every match once", async () => {
  const context = await createLibrary("a\na\na", "a\na");
  const search = async (input: Partial<KnowledgeDocumentSearchInput>) => {
    const result = await searchKnowledgeDocuments(context, { query: "a", ...input });
    assert.equal(result.totalMatches, 5);
    assert.equal(result.matchesTruncated, result.hasMore);
    const found = result.matches.map(({ documentId, lineNumber }) => `${documentId}:${lineNumber}`);
    return [found.join(" "), result.cursor, result.nextCursor];
  };
  // pageSize wins, and the maxMatches of 0, which would be refused alone, isn't looked at.
  assert.deepEqual(await search({ pageSize: 2, maxMatches: 0 }), ["d1:1 d1:2", undefined, "2"]);
  // The cursor is trimmed and read as a number, so " 02 " comes back as "2". It passes over both
  // matches of d1, and maxMatches sets the page size.
  assert.deepEqual(await search({ maxMatches: 2, cursor: " 02 " }), ["d0:1 d0:2", "2", "4"]);
  assert.deepEqual(await search({ pageSize: 2, cursor: "4" }), ["d0:3", "4", undefined]);
  // An offset past the five matches gives an empty page, not an error.
  assert.deepEqual(await search({ cursor: "007" }), ["", "7", undefined]);
});

test("a part of a document is read by its lines", async () => {
  const context = await createLibrary("1\n2\n3\n4\n5", "");
  const read = (documentId: string, startLine: number, endLine: number) =>
    readKnowledgeDocumentLines(context, { documentId, startLine, endLine });
  const range = { documentId: "d0", title: "Text 0", totalLines: 5 };
  assert.deepEqual(await read("d0", 4, 1003), {
    ...range,
    startLine: 4,
    endLine: 5,
    lines: [
      { lineNumber: 4, content: "4" },
      { lineNumber: 5, content: "5" },
    ],
  });
  // A start past the end is no error. It is returned as given, so here endLine is the smaller of
  // the two.
  assert.deepEqual(await read("d0", 8, 9), { ...range, startLine: 8, endLine: 5, lines: [] });
  // An empty document has one line, which is empty.
  assert.deepEqual((await read("d1", 1, 1)).lines, [{ lineNumber: 1, content: "" }]);
});

test("wrong input is refused by name", async () => {
  const context = await createLibrary("a");
  // Typed as object so that wrong types, such as "1" for a number, get past the compiler. The
  // spread comes last and overrides the valid defaults.
  const search = (input: object) => searchKnowledgeDocuments(context, { query: "a", ...input });
  const read = (input: object) =>
    readKnowledgeDocumentLines(context, { documentId: "d0", startLine: 1, endLine: 1, ...input });
  const cases: [() => Promise<unknown>, string][] = [
    [() => search({ query: " " }), "Knowledge document search query must be a non-empty string."],
    [() => search({ beforeLines: 51 }), "beforeLines must be an integer between 0 and 50."],
    [() => search({ afterLines: "1" }), "afterLines must be an integer between 0 and 50."],
    [() => search({ pageSize: 1001 }), "pageSize must be an integer between 1 and 1000."],
    [() => search({ maxMatches: 0 }), "maxMatches must be an integer between 1 and 1000."],
    [() => search({ cursor: "-1" }), "cursor must be a non-negative integer offset."],
    [
      () => search({ cursor: "9007199254740992" }),
      "cursor must be a safe non-negative integer offset.",
    ],
    [() => search({ documentId: "d9" }), 'Knowledge document "d9" does not exist.'],
    [() => read({ documentId: "d9", startLine: 0 }), 'Knowledge document "d9" does not exist.'],
    [() => read({ startLine: 0 }), "startLine must be an integer greater than or equal to 1."],
    [
      () => read({ startLine: 2 }),
      "endLine must be an integer greater than or equal to startLine.",
    ],
    [() => read({ endLine: 1001 }), "Knowledge document line range cannot exceed 1000 lines."],
  ];
  for (const [attempt, message] of cases) {
    await assert.rejects(attempt, { type: "input_validation", message });
  }
});
