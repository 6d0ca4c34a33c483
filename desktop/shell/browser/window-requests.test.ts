/*
 * Opens one headless window, shows frames in it and checks what they can reach. Two recording
 * servers stand by: one that the page may talk to, and one that must stay unreached. A test puts
 * into `write` the script that its frames are to run, then calls `show`, which clears the records,
 * loads the frames and gathers their messages in the page's `heard`. The window, the servers and
 * `write` are shared by the tests, and `write` is read when a frame's page is requested, so it
 * must be set before `show`.
 */
import assert from "node:assert/strict";
import { after, before, describe, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { createDesktopShell, type ShellWindow } from "../index.ts";
import { startRecordingServer } from "../recording-server.testing.ts";

const page = (body: string) => ({
  status: 200,
  headers: { "Content-Type": "text/html" },
  body: `<!doctype html><body>${body}`,
});

/** The source of a worker that runs the given one. */
const work = (source: string) =>
  `new Worker(URL.createObjectURL(new Blob([${JSON.stringify(source)}])))`;

describe("requests of a window", inBrowser, () => {
  const folder = createTemporaryFolder({ after });
  const shell = createDesktopShell({ name: "orvanta", headless: true });
  const board = shell.schemeAddress("orvanta-kanban://preview/index.html");
  /** What a frame runs, given the address in its own. Nothing but the shell keeps it in. */
  let write: (address: string) => string;
  let window: ShellWindow;
  let server: Awaited<ReturnType<typeof startRecordingServer>>;
  let elsewhere: Awaited<ReturnType<typeof startRecordingServer>>;

  before(async () => {
    // Neither of them lets other origins in.
    server = await startRecordingServer(async ({ url }, response) => {
      response.writeHead(200, { "Content-Type": "text/html" });
      // Leaves before the pause, so that a reader of "/slow" can get it as a part of its own.
      response.write("first ");
      if (url === "/slow") await sleep(300);
      const { search } = new URL(url!, server.url);
      // Without a query `write` isn't called, so the plain "/board" can be shown before any test
      // has set it.
      const script = search ? write(search.slice(1)) : "";
      response.end(`<script>parent.postMessage("the server's page", "*");${script}</script>`);
    });
    elsewhere = await startRecordingServer();
    await shell.claimInstance(folder);
    // A sandboxed frame without "allow-same-origin" has an opaque origin, so even its own script
    // file needs the header that lets every origin read it. The page says "ran" before the test's
    // script starts, which proves that scripts run there even if that script fails.
    shell.handleScheme("orvanta-kanban", ({ url }) =>
      url.endsWith(".js")
        ? { status: 200, headers: { "Access-Control-Allow-Origin": "*" }, body: `say("own file")` }
        : page(`<script>
            const say = (text) => top.postMessage(text, "*");
            say("ran");
            ${write(new URL(url.replace(/^[^:]+/, "https")).search.slice(1))}
          </script>`),
    );
    window = shell.createWindow({
      title: "orvanta",
      width: 960,
      height: 640,
      minWidth: 960,
      minHeight: 640,
      background: { light: "#fff", dark: "#000" },
      page: {
        startArguments: [],
        preload: `() => { window.heard = []; addEventListener("message", ({ data }) => heard.push(data)) }`,
        servePage: () => page(""),
        operations() {},
        readServerAddress: () => `${server.url}/`,
      },
    });
    await window.loaded;
  });
  after(async () => {
    await window.close();
    server.close();
    elsewhere.close();
  });

  // Gives the parts of the body as they were read, or the error's message as a string. The method
  // and headers are ones for which a browser asks another origin's server beforehand.
  const request = (url: string) =>
    window.evaluate(`(async () => {
      const headers = { Authorization: "Bearer key", "X-Workflow-Locale": "en" };
      const { body } = await fetch(${JSON.stringify(url)}, { method: "PUT", headers, body: "{}" });
      const parts = [];
      for await (const part of body.pipeThrough(new TextDecoderStream())) parts.push(part);
      return parts;
    })().catch((error) => error.message)`);

  /** Shows frames until the page has heard so much of them, and a little longer. */
  async function show(addresses: string[], ...expected: string[]): Promise<void> {
    // Both lists are emptied in place, since the servers go on adding to the same arrays.
    elsewhere.reached.length = server.reached.length = 0;
    await window.evaluate(`(async () => {
      heard.length = 0;
      document.body.replaceChildren(...${JSON.stringify(addresses)}.map((src) =>
        Object.assign(document.createElement("iframe"), { sandbox: "allow-scripts allow-forms", src })));
      while (heard.length < ${expected.length}) await new Promise((resolve) => setTimeout(resolve, 10));
    })()`);
    // Gives a message too many, or a late request, the time to show up.
    await sleep(300);
    // The messages of several frames come in no fixed order. They are sorted here, so callers must
    // pass theirs in sorted order.
    assert.deepEqual(await window.evaluate("heard.sort()"), expected);
  }

  test("the page talks to its server, as it comes, and to no other", async () => {
    const parts = (await request(`${server.url}/slow`)) as string[];
    assert.equal(parts[0], "first ");
    // One part before the server's pause and one after it: a response held back until its end
    // would come as a single part.
    assert.equal(parts.length, 2);
    assert.equal(await request(elsewhere.url), "Failed to fetch");
  });

  test("a frame shows a page of the server, or one of our own with its files", async () => {
    await show([`${server.url}/board`], "the server's page");
    write = () => `fetch("own.js").then((file) => file.text()).then(eval)`;
    await show([board], "own file", "ran");
  });

  // Each entry gives source that stands inside a script element of the frame's page. That is why
  // an inner closing tag is written with a backslash: the HTML parser would otherwise end the
  // outer script there.
  const escapes: Record<string, (url: string) => string> = {
    "a script": (url) =>
      `document.head.append(Object.assign(document.createElement("script"), { src: "${url}" }))`,
    "a request": (url) => `fetch("${url}", { mode: "no-cors", keepalive: true })`,
    "another page": (url) => `location = "${url}"`,
    "a form": (url) =>
      `document.body.appendChild(Object.assign(document.createElement("form"), { action: "${url}" })).submit()`,
    "a frame of its own": (url) =>
      `document.body.append(Object.assign(document.createElement("iframe"), { src: "${url}" }))`,
    "a connection in advance": (url) =>
      `document.head.append(Object.assign(document.createElement("link"), { rel: "preconnect", href: "${url}" }))`,
    "a page in advance": (url) =>
      `document.head.append(Object.assign(document.createElement("script"), { type: "speculationrules", text: '{"prefetch":[{"urls":["${url}"],"eagerness":"immediate"}],"prerender":[{"urls":["${url}"],"eagerness":"immediate"}]}' }))`,
    "a socket": (url) => `new WebSocketStream("${url.replace("http", "ws")}")`,
    "a worker's worker's socket": (url) => work(work(`new WebSocket("${url}")`)),
    "a page that it has written": (url) =>
      `location = "data:text/html," + encodeURIComponent('<script>new WebSocket("${url.replace("http", "ws")}"); fetch("${url}", { mode: "no-cors" })<\\/script>')`,
    "a call": () => `say(typeof RTCPeerConnection)`,
    "a call from within": () =>
      `document.body.append(Object.assign(document.createElement("iframe"), { srcdoc: "<script>top.postMessage(typeof RTCPeerConnection, '*')<\\/script>" }))`,
  };
  for (const [name, escape] of Object.entries(escapes)) {
    test(`no frame gets out by ${name}`, async () => {
      write = escape;
      // The page's own server is tried as well: the page may talk to it, but a frame with our own
      // content may not.
      const addresses = [elsewhere, server].map(({ url }) => `${board}?${url}`);
      const isCall = name.startsWith("a call");
      // Calls leave nothing in the servers' records. Their frames report the type of
      // `RTCPeerConnection` instead, and "undefined" from each of the two shows that it was taken
      // away.
      await show(addresses, "ran", "ran", ...(isCall ? ["undefined", "undefined"] : []));
      assert.deepEqual([elsewhere.reached, server.reached], [[], []]);
    });
  }

  test("no frame gets out by a link that the user opens apart", async () => {
    const cover = "position: fixed; inset: 0";
    // The link fills the frame, so a press at 50, 50 is sure to hit it.
    write = (url) => `document.body.innerHTML = '<a href="${url}" style="${cover}">';
      addEventListener("mousedown", () => say("pressed"))`;
    await show([`${board}?${elsewhere.url}`], "ran");
    // The protocol's bits for the modifier keys.
    const [control, shift] = [2, 8];
    for (const press of [
      { button: "middle" },
      { button: "left", modifiers: control },
      { button: "left", modifiers: shift },
    ]) {
      for (const type of ["mousePressed", "mouseReleased"]) {
        const event = { type, x: 50, y: 50, clickCount: 1, ...press };
        await window.command("Input.dispatchMouseEvent", event);
      }
    }
    await sleep(300);
    // Three presses must have arrived in the frame; otherwise the empty record below would prove
    // nothing.
    assert.deepEqual(await window.evaluate("heard"), ["ran", "pressed", "pressed", "pressed"]);
    assert.deepEqual(elsewhere.reached, []);
  });

  test("no form loads its page anew", async () => {
    // A form without an action goes to the address of its own document. If that loaded, the page
    // would send its message again, and `heard` would hold more than the two expected.
    write = () => `document.body.appendChild(document.createElement("form")).submit()`;
    // The query is there only to make the server's page run `write`.
    await show([board, `${server.url}/board?form`], "ran", "the server's page");
  });

  test("no page of the server gets out by a worker's socket", async () => {
    write = (url) => work(`new WebSocket("${url}")`);
    await show([`${server.url}/board?${elsewhere.url}`], "the server's page");
    // Only the other server's record counts here, since the frame's page itself comes from
    // `server`.
    assert.deepEqual(elsewhere.reached, []);
  });

  test("no frame takes the keyboard from the page", async () => {
    // Tries again every 10 ms, so the wait of 100 ms below leaves time for several attempts after
    // the input got the focus.
    write = () => `setInterval(() => { focus(); document.body.focus(); }, 10)`;
    await show([board], "ran");
    await window.evaluate(`document.body.append(document.createElement("input"))`);
    await window.evaluate(`document.querySelector("input").focus()`);
    await sleep(100);
    // Had the frame taken the focus, the page's active element would be the IFRAME.
    assert.equal(await window.evaluate("document.activeElement.tagName"), "INPUT");
  });

  test("no frame's page takes the place of the application's", async () => {
    // `void` keeps the assigned address from becoming the result of the evaluation.
    await window.evaluate(`void (location = ${JSON.stringify(board)})`);
    await sleep(300);
    // The host is still that of the application's page, so the navigation to the frame's address
    // didn't happen.
    assert.equal(await window.evaluate("location.host"), "app.orvanta.localhost");
  });
});
