import type { ShellPage, ShellRequest, ShellRequestHandler, ShellResponse } from "../shell.ts";

/** A made-up origin: nothing listens there, every request to it is answered by this process. */
export const PAGE_ORIGIN = "https://app.orvanta.localhost";

export interface WindowRequestsOptions {
  page: ShellPage | Promise<ShellPage>;
  /** Finds who answers an address of a scheme of our own. */
  findHandler(url: string): { handler: ShellRequestHandler; url: string } | undefined;
  openExternally(address: string): boolean;
  /** Gives the browser a command for a page or frame; no answer when that is gone by now. */
  attempt(method: string, params: object, session: string): Promise<any>;
}

interface Header {
  name: string;
  value: string;
}

/** A request that waits for us: before it leaves, and once more with its answer where we asked for that. */
export interface PausedRequest {
  requestId: string;
  request: ShellRequest;
  resourceType: string;
  frameId: string;
  responseStatusCode?: number;
  responseHeaders?: Header[];
  responseErrorReason?: string;
}

/** What a frame reaches: our own schemes, or the server, by its origin, whose page it shows. */
type Reach = "own-schemes" | "nothing" | (string & {});

/**
 * A socket is no request of which we hear, so the browser has to refuse it. This binds the document and
 * every worker and frame that it starts. Our own addresses end in "localhost". A form would load its page anew.
 */
const createFramePolicy = (reach: Reach): Header => ({
  name: "Content-Security-Policy",
  value: `connect-src ${reach === "own-schemes" ? "https://*.localhost" : reach} data: blob:; form-action 'none'`,
});

/** Said on behalf of the page's server, which need not know that there is such a page. */
const SERVER_PERMISSION = {
  "Access-Control-Allow-Origin": PAGE_ORIGIN,
  "Access-Control-Allow-Methods": "GET, HEAD, POST, PUT, PATCH, DELETE",
  "Access-Control-Allow-Headers": "*, Authorization",
  "Access-Control-Expose-Headers": "*",
  "Access-Control-Max-Age": "7200",
};

/**
 * Says of every request of a window what becomes of it.
 *
 * The page's own scripts talk to this process and to one server. A frame shows what somebody else has
 * written: it keeps to the place where it began, and neither it nor a frame in it reaches anything else.
 */
export class WindowRequests {
  readonly #options: WindowRequestsOptions;
  #pageSession = "";
  #pageFrame = "";
  /** By frame. It begins in the session of the page, and gets one of its own with its first document. */
  readonly #frames = new Map<string, Reach>();
  readonly #sessions = new Map<string, Reach>();

  constructor(options: WindowRequestsOptions) {
    this.#options = options;
  }

  watchPage(session: string, frame: string): void {
    this.#pageSession = session;
    this.#pageFrame = frame;
    this.#watch(session);
  }

  /** To be called before anything runs in the frame. */
  watchFrame(session: string, frame: string, parentSession: string): void {
    const reach = this.#sessions.get(parentSession) ?? this.#frames.get(frame);
    this.#sessions.set(session, reach ?? "own-schemes");
    this.#watch(session);
  }

  /** For a window that is not to be. */
  refuseAll(session: string): void {
    this.#sessions.set(session, "nothing");
    this.#watch(session);
  }

  forget(session: string): void {
    this.#sessions.delete(session);
  }

  forgetFrame(frame: string): void {
    this.#frames.delete(frame);
  }

  async answer(paused: PausedRequest, session: string): Promise<void> {
    const page = await this.#options.page;
    const server = readOrigin(page.readServerAddress?.());
    if (session === this.#pageSession && paused.frameId === this.#pageFrame) {
      await this.#answerPage(paused, page, server);
    } else {
      await this.#answerFrame(paused, session, server);
    }
  }

  #watch(session: string): void {
    this.#options.attempt("Fetch.enable", { patterns: [{ urlPattern: "*" }] }, session);
  }

  async #answerPage(paused: PausedRequest, page: ShellPage, server?: string): Promise<void> {
    const { request, resourceType } = paused;
    const session = this.#pageSession;
    const origin = readOrigin(request.url);
    const own = this.#options.findHandler(request.url);
    if (origin === PAGE_ORIGIN) {
      await this.#fulfill(paused, session, page.servePage, request.url);
    } else if (resourceType === "Document") {
      // The page stays as it is; the address goes to the system's handler, which knows none of ours.
      if (!own) this.#options.openExternally(request.url);
      this.#refuse(paused, session);
    } else if (own) {
      await this.#fulfill(paused, session, own.handler, own.url);
    } else if (server && origin === server) {
      await this.#reachServer(paused);
    } else {
      this.#proceed(paused, session);
    }
  }

  /** The browser asks whether the page may do so, and looks for the same permission at the answer. */
  async #reachServer(paused: PausedRequest): Promise<void> {
    const session = this.#pageSession;
    const { requestId, request, responseStatusCode, responseHeaders = [] } = paused;
    if (request.method === "OPTIONS") {
      const permit = () => ({ status: 204, headers: SERVER_PERMISSION });
      await this.#fulfill(paused, session, permit, request.url);
    } else if (responseStatusCode !== undefined) {
      const others = responseHeaders.filter(({ name }) => !/^access-control-/i.test(name));
      this.#options.attempt(
        "Fetch.continueResponse",
        {
          requestId,
          responseCode: responseStatusCode,
          responseHeaders: [...others, ...toWireHeaders(SERVER_PERMISSION)],
        },
        session,
      );
    } else {
      this.#proceed(paused, session, { interceptResponse: !paused.responseErrorReason });
    }
  }

  async #answerFrame(paused: PausedRequest, session: string, server?: string): Promise<void> {
    const { request, frameId } = paused;
    const origin = readOrigin(request.url);
    let reach = this.#sessions.get(session) ?? this.#frames.get(frameId);
    if (!reach) {
      reach = server && origin === server ? server : "own-schemes";
      this.#frames.set(frameId, reach);
    }
    const own = reach === "own-schemes" && this.#options.findHandler(request.url);
    const policy = createFramePolicy(reach);
    if (own) await this.#fulfill(paused, session, own.handler, own.url, [policy]);
    else if (reach === origin) await this.#forward(paused, session, policy);
    else this.#refuse(paused, session);
  }

  /** The browser minds a policy only in an answer that comes from us, so the server's goes through here. */
  async #forward(paused: PausedRequest, session: string, policy: Header): Promise<void> {
    const { requestId, resourceType, responseStatusCode: status, responseHeaders = [] } = paused;
    if (status === undefined) {
      const mayRun = ["Document", "Script", "Other"].includes(resourceType);
      const interceptResponse = mayRun && !paused.responseErrorReason;
      this.#proceed(paused, session, { interceptResponse });
      return;
    }
    const answer = await this.#options.attempt("Fetch.getResponseBody", { requestId }, session);
    // One that leads elsewhere has none; the browser asks us again.
    if (!answer) return this.#proceed(paused, session);
    const body = Buffer.from(answer.body, answer.base64Encoded ? "base64" : "utf8");
    this.#give(paused, session, { status, headers: [...responseHeaders, policy], body });
  }

  async #fulfill(
    paused: PausedRequest,
    session: string,
    handler: ShellRequestHandler,
    url: string,
    policy: Header[] = [],
  ): Promise<void> {
    const response = await answer(handler, { ...paused.request, url });
    const headers = [...toWireHeaders(response.headers), ...policy];
    this.#give(paused, session, { ...response, headers });
  }

  #give(
    { requestId }: PausedRequest,
    session: string,
    { status, headers, body = "" }: Omit<ShellResponse, "headers"> & { headers: Header[] },
  ): void {
    const answer = {
      requestId,
      responseCode: status,
      responseHeaders: headers,
      body: Buffer.from(body as Uint8Array).toString("base64"),
    };
    this.#options.attempt("Fetch.fulfillRequest", answer, session);
  }

  #proceed({ requestId }: PausedRequest, session: string, options: object = {}): void {
    this.#options.attempt("Fetch.continueRequest", { requestId, ...options }, session);
  }

  #refuse({ requestId }: PausedRequest, session: string): void {
    const refusal = { requestId, errorReason: "Aborted" };
    this.#options.attempt("Fetch.failRequest", refusal, session);
  }
}

function readOrigin(address = ""): string | undefined {
  return URL.parse(address)?.origin;
}

async function answer(handler: ShellRequestHandler, request: ShellRequest): Promise<ShellResponse> {
  try {
    return await handler(request);
  } catch (error) {
    console.warn(`[desktop-shell] ${request.url} could not be answered:`, error);
    return { status: 500 };
  }
}

function toWireHeaders(headers: Record<string, string> = {}): Header[] {
  return Object.entries(headers).map(([name, value]) => ({ name, value }));
}
