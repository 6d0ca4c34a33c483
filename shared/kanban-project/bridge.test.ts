/*
 * Checks what passes between a board's page and its host: which calls and values are accepted,
 * what a failure may tell, which files may be served, and how the bridge gets into a page. Most
 * tests are tables of accepted and refused examples. The last one runs the injected script in a
 * new VM context against a small fake window, whose parent answers each message, so the script is
 * tried as the text that a page would get.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { runInNewContext } from "node:vm";
import {
  createKanbanBridgeError,
  injectKanbanBridge,
  isKanbanJsonValue,
  isSafeKanbanPublicAssetPath,
  KANBAN_BRIDGE_RESPONSE_MESSAGE,
  parseKanbanBridgeCall,
  readKanbanAssetMimeType,
} from "./index.ts";

test("only calls that an operation knows pass, with exactly its fields", () => {
  // The blanks around the request id are meant: an accepted call must come back with "1". `others`
  // is spread last, so it can replace the id or add a field beside `input`.
  const check = (operation: string, input: object, others = {}) =>
    parseKanbanBridgeCall({ requestId: " 1 ", operation, input, ...others });
  const key = { key: "a" };
  for (const [operation, input] of [
    ["runtime.getLocale", {}],
    ["kv.setValue", { ...key, value: null }],
    ["knowledge.listDocuments", { pageSize: 100 }],
    ["knowledge.editDocument", { documentId: "a", markdown: "" }],
    ["knowledge.searchDocuments", { query: "a", beforeLines: 0, maxMatches: 1000 }],
    ["knowledge.readDocumentLines", { documentId: "a", startLine: 1, endLine: 1000 }],
  ] as const) {
    assert.deepEqual(check(operation, input), { requestId: "1", operation, input });
  }
  for (const [operation, input, others] of [
    ["kv.getValue", key, { type: "request" }],
    ["kv.getValue", key, { requestId: " " }],
    ["kv.deleteValue", key],
    ["toString", key],
    ["runtime.getLocale", key],
    ["kv.setValue", key],
    ["kv.setValue", { ...key, value: { at: new Date() } }],
    ["knowledge.listDocuments", { pageSize: "10" }],
    ["knowledge.listDocuments", { pageSize: 101 }],
    ["knowledge.listDocuments", { cursor: null }],
    ["knowledge.editDocument", { documentId: "a" }],
    ["knowledge.createDocument", { title: " ", markdown: "" }],
    ["knowledge.readDocumentLines", { documentId: "a", startLine: 1, endLine: 1001 }],
    ["knowledge.readDocumentLines", { documentId: "a", startLine: 5, endLine: 4 }],
  ] as const) {
    assert.throws(() => check(operation, input, others));
  }
});

test("a value may stand twice in another or be missing there, but never stand in itself", () => {
  const shared = { a: 1 };
  // `shared` is met twice but not inside itself, so remembering every object seen would be too
  // strict a test for circles. NaN and undefined pass within a value, though both are refused
  // below when they are the whole value.
  assert.ok(isKanbanJsonValue([shared, { shared, due: undefined, hours: NaN }, undefined]));
  const circle: Record<string, unknown> = {};
  circle["self"] = [circle];
  // `Array(1e9)` has a length but no items; as JSON it would become a billion times null.
  for (const value of [
    circle,
    NaN,
    undefined,
    Array(1e9),
    new Date(),
    new Map(),
    Object.create(null),
  ]) {
    assert.ok(!isKanbanJsonValue(value));
  }
});

test("a board learns of failures by the codes that it may know", () => {
  // The error's own message holds a path, to show that the answer takes its text from the table by
  // the code alone.
  const reason = Object.assign(new Error("/home/ada/secret"), {
    code: "KANBAN_BRIDGE_SESSION_INVALID",
  });
  assert.equal(
    createKanbanBridgeError(reason).message,
    "The Kanban preview session is invalid or expired.",
  );
  // The table of known errors inherits "toString" but doesn't own it, so it counts as unknown,
  // like a reason that has no code at all.
  for (const other of [{ code: "ENOENT" }, { code: "toString" }, "text", undefined]) {
    assert.equal(createKanbanBridgeError(other).code, "KANBAN_BRIDGE_ERROR");
  }
});

test("a page may have its own files, and none that tell of the project", () => {
  // The second argument is the page's own path. It lets `.site/index.html` pass in spite of the
  // dot, while `.site/other.html` in the same folder is refused below.
  for (const file of ["css\\app.css", "assets/logo.PNG", ".site/index.html"]) {
    assert.ok(isSafeKanbanPublicAssetPath(file, ".site/index.html"), file);
  }
  for (const file of `../x.js /x.js a//b.js ./x.js .env sub/.hidden/x.js node_modules/lib.js Package.json
    docs/README.md kanban.json .site/other.html`.split(/\s+/)) {
    assert.ok(!isSafeKanbanPublicAssetPath(file, ".site/index.html"), file);
  }
  assert.equal(readKanbanAssetMimeType("app.JS?v=3"), "text/javascript; charset=utf-8");
  assert.equal(readKanbanAssetMimeType("archive.tar.gz"), "application/octet-stream");
});

test("the bridge comes first, and scripts that stand in the page get the nonce, but no text does", () => {
  // Written into the script as it is, this name would end the element and start another. With "<"
  // escaped, `alert(1)` is left once, as text within the settings.
  const configuration = { id: "1", name: "</script><script>alert(1)</script>", params: {} };
  const inject = (html: string) => {
    // Stops at the first closing tag. If the settings could hold one, the rest of the script would
    // remain in the page and the comparison below would fail.
    const bridge = /<script nonce="N">\(function.*?<\/script>/s;
    const page = injectKanbanBridge(html, configuration, "N");
    assert.equal(page.match(/alert\(1\)/g)?.length, 1);
    return page.replace(bridge, "BRIDGE");
  };
  // The bridge goes right behind a real head tag, or to the very start if there is none;
  // `<header>` and a head within a comment don't count. Inline scripts get the nonce in place of
  // an old one. A script with `src`, a tag within a string or textarea, and a tag that is cut off
  // stay as they are.
  for (const [html, expected] of [
    [
      `<!doctype html><head lang="en"><title>a</title>`,
      `<!doctype html><head lang="en">BRIDGE<title>a</title>`,
    ],
    [`<header><p>`, `BRIDGE<header><p>`],
    [`<!-- <head> <script> --><HEAD>`, `<!-- <head> <script> --><HEAD>BRIDGE`],
    [
      `<SCRIPT type=module nonce='old'>a</SCRIPT>`,
      `BRIDGE<script nonce="N" type=module>a</SCRIPT>`,
    ],
    [`<script src="a.js"></script>`, `BRIDGE<script src="a.js"></script>`],
    [
      `<script>write("<script>")</script><script>b</script>`,
      `BRIDGE<script nonce="N">write("<script>")</script><script nonce="N">b</script>`,
    ],
    [`<textarea><script></textarea>`, `BRIDGE<textarea><script></textarea>`],
    [`<!--><script>a</script>`, `BRIDGE<!--><script nonce="N">a</script>`],
    [`<script>a</script><script `, `BRIDGE<script nonce="N">a</script><script `],
  ] as const) {
    assert.equal(inject(html), expected);
  }
  // Nobody else is served while a page is read, so none may take long.
  for (const html of ["<script ".repeat(1e5), "<head ".repeat(1e5), `<script${" ".repeat(1e6)}>`]) {
    // A search that starts again at each of 100,000 open tags and reads on to the end would pass
    // over billions of characters.
    const start = performance.now();
    injectKanbanBridge(html, configuration, "N");
    assert.ok(performance.now() - start < 1000, html.slice(0, 20));
  }
});

test("a page can't write over what it couldn't read, until it has read it", async () => {
  // While this is set, every read is refused with it; undefined lets reads succeed.
  let failure: string | undefined = "KANBAN_BRIDGE_TIMEOUT";
  let hear = (_message: object) => {};
  const written: string[] = [];
  const parent = {
    postMessage({ requestId, operation, input, nonce }: Record<string, any>) {
      if (operation === "kv.setValue") written.push(input.key);
      const isRefused = operation === "kv.getValue" && failure !== undefined;
      const answer = { requestId, nonce, ok: !isRefused, error: { code: failure } };
      const data = { type: KANBAN_BRIDGE_RESPONSE_MESSAGE, ...answer };
      // The script ignores a message unless its source is the parent and its nonce fits, so the
      // answer carries both.
      queueMicrotask(() => hear({ source: parent, data }));
    },
  };
  const window: Record<string, any> = {
    parent,
    addEventListener(name: string, listener: typeof hear) {
      if (name === "message") hear = listener;
    },
  };
  const script = injectKanbanBridge("", { id: "1", name: "", params: {} }, "N");
  const code = script.replace(/^<script.*?>|<\/script>$/g, "");
  // With no `readyState` of "loading", the script says at once that it is ready. The parent
  // answers that too, but without a request id, so nothing is settled by it.
  runInNewContext(code, { window, document: {}, setTimeout, clearTimeout });
  const { kv } = window["orvantaKanban"];

  await assert.rejects(kv.getValue("books"), { code: failure });
  // Fails with the error that the read left behind, before anything is posted. "films" below was
  // not read at all, and only a failed read bars a key.
  await assert.rejects(kv.setValue("books", "new"), { code: failure });
  await kv.setValue("films", "new");
  failure = undefined;
  await kv.getValue("books");
  await kv.setValue("books", "new");
  // "books" stands here once, from the write after the successful read.
  assert.deepEqual(written, ["films", "books"]);
});
