import { translateDesktop } from "@orvanta/shared/i18n";

/** So long nobody doubts that the server is there. */
const PATIENCE_MS = 3000;

/** A machine that is not there may never refuse. */
export const HEALTH_MS = 8000;

/**
 * Ends a request whose server has gone without a word: by itself it would wait for ever. The server may take
 * as long as it likes while something moves, or while it answers the question whether it is there. That says
 * nothing of the request: where somebody waits for it, they can leave, or it has a limit of its own.
 */
export class ServerWatch {
  readonly #baseUrl: string;
  readonly #loss = new AbortController();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isOver = false;
  #hasMoved = false;

  constructor(baseUrl: string) {
    this.#baseUrl = baseUrl;
    this.#waitForDoubt();
  }

  /** Aborted with what is wrong. */
  get signal(): AbortSignal {
    return this.#loss.signal;
  }

  /** Called for every piece that is sent. */
  readonly noteMove = (): void => {
    this.#hasMoved = true;
  };

  /** The content of an answer, every piece of which counts as it arrives. */
  follow({ body, headers }: Response): Response {
    const pieces = new TransformStream<Uint8Array, Uint8Array>({
      transform: (piece, controller) => {
        this.noteMove();
        controller.enqueue(piece);
      },
    });
    return new Response(body?.pipeThrough(pieces), { headers });
  }

  end(): void {
    this.#isOver = true;
    clearTimeout(this.#timer);
  }

  #waitForDoubt(): void {
    this.#hasMoved = false;
    this.#timer = setTimeout(() => void this.#doubt(), PATIENCE_MS);
  }

  async #doubt(): Promise<void> {
    const isThere = this.#hasMoved || (await isServerThere(this.#baseUrl));
    if (this.#isOver) return;
    if (isThere || this.#hasMoved) this.#waitForDoubt();
    else this.#loss.abort(createConnectionFailure());
  }
}

function createConnectionFailure(cause?: unknown): Error {
  return new Error(translateDesktop("serverConnectionFailed"), { cause });
}

/** Of a server that can't be reached, the browser says only that something has failed, and in English. */
export function nameConnectionFailure(error: unknown): unknown {
  if (error instanceof TypeError) return createConnectionFailure(error);
  const isLate = error instanceof DOMException && error.name === "TimeoutError";
  return isLate ? new Error(translateDesktop("serverAnswerMissing"), { cause: error }) : error;
}

/** By server: whoever waits for the same one asks the same question. */
const questions = new Map<string, Promise<boolean>>();

function isServerThere(baseUrl: string): Promise<boolean> {
  const asked = questions.get(baseUrl);
  if (asked) return asked;
  const question = askWhetherThere(baseUrl).finally(() => questions.delete(baseUrl));
  questions.set(baseUrl, question);
  return question;
}

/** Whatever it answers. */
async function askWhetherThere(baseUrl: string): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(HEALTH_MS);
    // A browser opens few connections to a server, and the requests that wait may hold them all. With
    // credentials, of which there are none, it takes others.
    await fetch(`${baseUrl}/health`, { mode: "no-cors", credentials: "include", signal });
    return true;
  } catch {
    return false;
  }
}
