import { setTimeout as sleep } from "node:timers/promises";
import { PageFile } from "../page-file.ts";
import type { ShellRequestHandler, ShellWindow, ShellWindowOptions } from "../shell.ts";
import type { DevtoolsEvent } from "./devtools-pipe.ts";
import {
  ADDRESS_START,
  explainEarlyEnd,
  launchBrowser,
  prepareProfile,
  releaseProfile,
  type BrowserProcess,
} from "./launch.ts";
import { Outbox } from "./outbox.ts";
import {
  BINDING_NAME,
  createPageScript,
  FILE_INPUT_NAME,
  FRAME_SCRIPT,
  OPEN_OUTSIDE,
  TOO_SMALL,
  type HostMessage,
  type PageMessage,
} from "./page-port.ts";
import { createPlainDataCodec } from "./plain-data.ts";
import { PAGE_ORIGIN, WindowRequests } from "./window-requests.ts";

/** Time for a refused window to send its first request, which fails. */
const REFUSED_WINDOW_MS = 200;

export interface BrowserWindowOptions extends ShellWindowOptions {
  program: string;
  profileDirectory: string;
  headless: boolean;
  /** Settles when the window before this one has left the profile. */
  profileFree?: Promise<unknown>;
  /** Finds who answers an address outside the page's own origin. */
  findHandler(url: string): { handler: ShellRequestHandler; url: string } | undefined;
  openExternally(address: string): boolean;
  /** Takes what somebody else than the page opens here: the system, or the user in a menu of the browser. */
  openForeign(address: string): void;
}

function createStartAddress({ title, background, startPage }: ShellWindowOptions): string {
  const style = `:root{color-scheme:light dark;background:${background.light}}@media(prefers-color-scheme:dark){:root{background:${background.dark}}}`;
  const page = startPage ?? `<title>${title}</title><style>${style}</style>`;
  // The shorter it is, the sooner the browser starts. A command line holds other letters only in some languages.
  const text = page.replaceAll(/\s*\n\s*/g, "\n").replaceAll(/[%#]|[^ -~]/gu, encodeURIComponent);
  return ADDRESS_START + text;
}

/** The application window of a browser, driven over its debugging pipe. It lives as long as its browser. */
export class BrowserWindow implements ShellWindow {
  #options: BrowserWindowOptions;
  #browser: BrowserProcess | undefined;
  #opened = Promise.withResolvers<void>();
  #loaded = Promise.withResolvers<void>();
  #closed = Promise.withResolvers<void>();
  #isClosed = false;

  /** The session and the frame of the page; both stay the same when it is loaded again. */
  #session: string | undefined;
  #frame = "";
  #browserContext: string | undefined;
  /** The script context of the page as it stands now; messages from any other context are ignored. */
  #context: number | undefined;
  #codec = createPlainDataCodec();
  /** Windows that the user has opened apart from the page. They are closed at once. */
  #foreignWindows = new Set<string>();
  #requests: WindowRequests;
  #outbox = new Outbox((contextId, expression) =>
    this.#send("Runtime.evaluate", { contextId, expression }),
  );

  constructor(options: BrowserWindowOptions) {
    this.#options = options;
    this.#requests = new WindowRequests({
      ...options,
      attempt: (method, params, session) => this.#attempt(method, params, session),
    });
    for (const { promise } of [this.#opened, this.#loaded]) {
      promise.catch(() => {
        // Only for those who wait for it.
      });
    }
    this.#open().catch((error: unknown) => {
      this.#opened.reject(error);
      return this.close();
    });
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  get opened(): Promise<void> {
    return this.#opened.promise;
  }

  get loaded(): Promise<void> {
    return this.#loaded.promise;
  }

  /** Settles when the window is gone and its profile is free. */
  get closed(): Promise<void> {
    return this.#closed.promise;
  }

  onClosed(listener: () => void): void {
    void this.#closed.promise.then(listener);
  }

  async show(): Promise<void> {
    await this.opened;
    const { windowId, bounds } = await this.#send("Browser.getWindowForTarget");
    if (bounds.windowState === "minimized") {
      await this.#setBounds(windowId, { windowState: "normal" });
    }
    await this.#send("Page.bringToFront");
  }

  send(event: string, payload: unknown): void {
    if (this.#context !== undefined) this.#deliver(this.#context, { event, payload });
  }

  async moveBy(x: number, y: number): Promise<void> {
    const { windowId, bounds } = await this.#send("Browser.getWindowForTarget");
    // One that fills the screen has no other place.
    if (bounds.windowState !== "normal") return;
    const [left, top] = [Math.round(bounds.left + x), Math.round(bounds.top + y)];
    await this.#setBounds(windowId, { left, top });
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    this.#opened.resolve();
    await this.#browser?.stop();
    this.#finish();
  }

  async evaluate(expression: string): Promise<unknown> {
    const answer = await this.#send("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (answer.exceptionDetails) {
      const { exception, text } = answer.exceptionDetails;
      throw new Error(exception?.description ?? text);
    }
    return answer.result.value;
  }

  async screenshot(): Promise<Buffer> {
    const { data } = await this.#send("Page.captureScreenshot");
    return Buffer.from(data, "base64");
  }

  command(method: string, params?: Record<string, unknown>): Promise<unknown> {
    return this.#send(method, params);
  }

  async #open(): Promise<void> {
    const { profileFree, profileDirectory } = this.#options;
    // Without a window before it, the browser is on its way when the constructor returns.
    if (profileFree) await profileFree;
    releaseProfile(profileDirectory);
    const isPlaceKnown = prepareProfile(profileDirectory);
    if (this.#isClosed) return;
    const browser = launchBrowser(
      { ...this.#options, startAddress: createStartAddress(this.#options), isPlaceKnown },
      (event) => this.#onEvent(event),
    );
    this.#browser = browser;
    // The first request of a window leaves before a session of its own could hold it.
    this.#tellBrowser("Fetch.enable", { patterns: [{ resourceType: "Document" }] });
    void browser.exited.then(() => this.#finish());
    try {
      await browser.pipe.send("Target.setAutoAttach", {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      });
    } catch {
      throw new Error(explainEarlyEnd(this.#options));
    }
  }

  #finish(): void {
    this.#isClosed = true;
    this.#context = undefined;
    this.#loaded.reject(new Error("The window was closed."));
    this.#closed.resolve();
  }

  #send(method: string, params: object = {}, session = this.#session): Promise<any> {
    if (!this.#browser) return Promise.reject(new Error(`The window is not open (${method}).`));
    return this.#browser.pipe.send(method, params, session);
  }

  /** For steps whose target may be gone by now, which is no fault. */
  #attempt(method: string, params: object = {}, session = this.#session): Promise<any> {
    return this.#send(method, params, session).catch(() => undefined);
  }

  /** For what concerns more than the page. The browser may be gone by now. */
  #tellBrowser(method: string, params: object): void {
    this.#browser?.pipe.send(method, params).catch(() => {});
  }

  #setBounds(windowId: number, bounds: object): Promise<void> {
    return this.#send("Browser.setWindowBounds", { windowId, bounds });
  }

  #onEvent({ method, params, sessionId }: DevtoolsEvent): void {
    switch (method) {
      case "Target.attachedToTarget":
        this.#onAttached(params, sessionId);
        break;
      case "Target.detachedFromTarget":
        this.#requests.forget(params.sessionId);
        if (params.sessionId === this.#session) void this.close();
        break;
      case "Fetch.requestPaused":
        if (sessionId) void this.#requests.answer(params, sessionId);
        // Without an answer, it never leaves.
        else if (!this.#foreignWindows.has(params.frameId)) {
          this.#tellBrowser("Fetch.continueRequest", { requestId: params.requestId });
        }
        break;
      case "Inspector.targetCrashed":
        if (sessionId !== this.#session) void this.#tellOfCrash(sessionId!);
        break;
    }
    if (sessionId !== this.#session) return;
    switch (method) {
      case "Runtime.executionContextCreated": {
        const { id, origin, auxData } = params.context;
        if (auxData.isDefault && auxData.frameId === this.#frame && origin === PAGE_ORIGIN) {
          this.#context = id;
          this.#codec = createPlainDataCodec();
        }
        break;
      }
      case "Runtime.executionContextDestroyed":
        if (params.executionContextId === this.#context) this.#context = undefined;
        break;
      case "Runtime.executionContextsCleared":
        this.#context = undefined;
        break;
      case "Runtime.bindingCalled":
        if (params.name === BINDING_NAME && params.executionContextId === this.#context) {
          const message = this.#readMessage(params.payload);
          if (message) void this.#onMessage(message, params.executionContextId);
        }
        break;
      case "Inspector.targetCrashed":
        void this.#openPageAnew();
        break;
      case "Page.loadEventFired":
        if (this.#context === undefined) break;
        this.#loaded.resolve();
        // There is no way back to the empty page that the window began with.
        this.#attempt("Page.resetNavigationHistory");
        break;
      case "Page.frameDetached":
        // Otherwise it goes on in another process.
        if (params.reason === "remove") this.#requests.forgetFrame(params.frameId);
        break;
      case "Page.javascriptDialogOpening":
        // The page stands still until it is answered. One that holds unsaved work stays.
        this.#attempt("Page.handleJavaScriptDialog", { accept: this.#isClosed });
        break;
      case "Page.windowOpen":
        this.#options.openExternally(params.url);
        break;
    }
  }

  /** A page may pass on what a board has written: records within records, deeper than anything can read. */
  #readMessage(text: string): PageMessage | undefined {
    try {
      return this.#codec.decode(text) as PageMessage | undefined;
    } catch (error) {
      console.warn("[desktop-shell] a message of the page can't be read:", error);
      return undefined;
    }
  }

  #onAttached({ targetInfo, sessionId, waitingForDebugger }: any, parentSession?: string): void {
    const { type, targetId } = targetInfo;
    if (type === "page" && this.#session === undefined) {
      this.#session = sessionId;
      this.#frame = targetId;
      this.#browserContext = targetInfo.browserContextId;
      this.#opened.resolve();
      void this.#openPage().catch((error: unknown) => {
        if (!this.#isClosed) console.warn("[desktop-shell] the page could not be opened:", error);
      });
      return;
    }
    if (type === "page") {
      if (targetInfo.openerId) void this.#refuseWindow(sessionId, targetId);
      else this.#openForeign(targetInfo);
      return;
    }
    if (type === "iframe") {
      this.#requests.watchFrame(sessionId, targetId, parentSession!);
      this.#attachFrames(sessionId);
      this.#attempt("Page.enable", {}, sessionId);
      const script = { source: FRAME_SCRIPT };
      this.#attempt("Page.addScriptToEvaluateOnNewDocument", script, sessionId);
    }
    if (waitingForDebugger) this.#attempt("Runtime.runIfWaitingForDebugger", {}, sessionId);
  }

  /** Frames within this page or frame wait for us before they run. */
  #attachFrames(session: string): void {
    const options = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };
    this.#attempt("Target.setAutoAttach", options, session);
  }

  async #openPage(): Promise<void> {
    const { minWidth, minHeight } = this.#options;
    this.#requests.watchPage(this.#session!, this.#frame);
    this.#attachFrames(this.#session!);
    this.#attempt("Runtime.runIfWaitingForDebugger");
    // Otherwise the browser asks whoever pastes from a menu of the page, and keeps to a "no" for ever.
    const permission = { name: "clipboard-read" };
    this.#attempt("Browser.setPermission", { origin: PAGE_ORIGIN, permission, setting: "granted" });
    const { preload, startArguments } = await this.#options.page;
    const minimum = { width: minWidth, height: minHeight };
    await Promise.all([
      this.#send("Runtime.enable"),
      this.#send("Runtime.addBinding", { name: BINDING_NAME }),
      this.#send("Page.enable"),
      this.#send("Page.addScriptToEvaluateOnNewDocument", {
        source: createPageScript({ origin: PAGE_ORIGIN, preload, minimum, startArguments }),
      }),
    ]);
    // These are answered by the process of the empty page, and this one by another, which may be faster.
    await this.#send("Page.navigate", { url: `${PAGE_ORIGIN}/` });
  }

  /** Its process has died. What the page may do is known to the browser still. */
  async #openPageAnew(): Promise<void> {
    this.#context = undefined;
    const { onCrashed } = await this.#options.page;
    onCrashed?.();
    this.#attempt("Page.navigate", { url: `${PAGE_ORIGIN}/` });
  }

  /** The process of a frame has died. The browser keeps that from the page, to which the frame now has an error. */
  async #tellOfCrash(session: string): Promise<void> {
    try {
      const { targetInfo } = await this.#send("Target.getTargetInfo", {}, session);
      const owner = await this.#send("DOM.getFrameOwner", { frameId: targetInfo.targetId });
      const { object } = await this.#send("DOM.resolveNode", owner);
      const { objectId } = object;
      const functionDeclaration = `function () { this.dispatchEvent(new Event("error")); }`;
      await this.#send("Runtime.callFunctionOn", { objectId, functionDeclaration });
      await this.#send("Runtime.releaseObject", { objectId });
    } catch {
      // The frame is gone by now, or it isn't the page's own but stands within another one.
    }
  }

  /**
   * Closes a window that the page opened; `Page.windowOpen` has told where it leads. It has to run
   * first: closing it while it waits for us would hang the page. None of its requests leaves.
   */
  async #refuseWindow(session: string, targetId: string): Promise<void> {
    this.#requests.refuseAll(session);
    await this.#send("Runtime.runIfWaitingForDebugger", {}, session).catch(() => {});
    await sleep(REFUSED_WINDOW_MS);
    this.#tellBrowser("Target.closeTarget", { targetId });
  }

  /** Closes a window that the user opens apart, as in a menu of the browser, before anything in it runs. */
  #openForeign({ targetId, url, browserContextId }: any): void {
    this.#foreignWindows.add(targetId);
    this.#tellBrowser("Target.closeTarget", { targetId });
    // One that the user wants incognito opens nowhere: their own browser would remember it. Nor does a link in a board
    // that is pressed with Ctrl, of which the browser tells no address: the board may have put anything into it.
    if (url && browserContextId === this.#browserContext) this.#options.openForeign(url);
  }

  async #onMessage(message: PageMessage, context: number): Promise<void> {
    const { id, operation, args } = message;
    if (operation === TOO_SMALL) {
      await this.#restoreMinimum().catch(() => {});
      return;
    }
    if (operation === OPEN_OUTSIDE) {
      this.#options.openExternally(String(args[0]));
      return;
    }
    try {
      const { operations } = await this.#options.page;
      const value = await operations(operation, args, this);
      if (id === undefined) return;
      if (value instanceof PageFile) await this.#deliverFile(context, id, value);
      else this.#deliver(context, { id, value });
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      if (id !== undefined) this.#deliver(context, { id, error: reason });
      else console.warn(`[desktop-shell] "${operation}" failed: ${reason}`);
    }
  }

  async #deliverFile(contextId: number, id: number, file: PageFile): Promise<void> {
    const input = [id, file.name, file.mimeType].map((value) => JSON.stringify(value)).join();
    const expression = `${FILE_INPUT_NAME}(${input})`;
    const { result } = await this.#send("Runtime.evaluate", { contextId, expression });
    const { objectId } = result;
    await this.#send("DOM.setFileInputFiles", { files: [file.path], objectId });
    await this.#send("Runtime.releaseObject", { objectId });
  }

  async #restoreMinimum(): Promise<void> {
    const { minWidth, minHeight } = this.#options;
    const { windowId, bounds } = await this.#send("Browser.getWindowForTarget");
    if (bounds.windowState !== "normal") return;
    await this.#setBounds(windowId, {
      width: Math.max(bounds.width, minWidth),
      height: Math.max(bounds.height, minHeight),
    });
  }

  #deliver(context: number, message: HostMessage): void {
    this.#outbox.add(context, this.#codec.encode(message));
  }
}
