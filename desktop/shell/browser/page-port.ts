import { createPlainDataCodec, type PlainDataCodec } from "./plain-data.ts";
import type { ShellPagePort } from "../shell.ts";

/** Messages from the page: a call with an id expects an answer. */
export interface PageMessage {
  id?: number;
  operation: string;
  args: unknown[];
}

/** Messages to the page. */
export type HostMessage =
  | { event: string; payload: unknown }
  | { id: number; value: unknown }
  | { id: number; error: string };

/** The binding is taken away from the page before its first script runs; the receiver only listens. */
export const BINDING_NAME = "__orvantaShellSend";
export const RECEIVER_NAME = "__orvantaShellReceive";
/** Answers a call with whatever file is put into the input that it gives back. */
export const FILE_INPUT_NAME = "__orvantaShellFileInput";

/** Sent by the port itself when the page has become smaller than its window may be. */
export const TOO_SMALL = "shell:too-small";
/** Sent by the port itself with an address that the page opens outside. */
export const OPEN_OUTSIDE = "shell:open-outside";

/**
 * Builds the page's end of the bridge.
 *
 * Its source runs in the page, so it uses nothing from outside itself.
 */
function openPagePort(
  codec: PlainDataCodec,
  names: {
    binding: string;
    receiver: string;
    fileInput: string;
    tooSmall: string;
    openOutside: string;
  },
  minimum: { width: number; height: number },
  platform: NodeJS.Platform,
  startArguments: string[],
): ShellPagePort {
  const globals = window as unknown as Record<string, unknown>;
  const sendText = globals[names.binding] as (text: string) => void;
  delete globals[names.binding];
  function sendMessage(message: PageMessage): void {
    for (const text of codec.encode(message)) sendText(text);
  }

  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<{ listener: (payload: unknown) => void }>>();
  let lastId = 0;

  function receive(message: HostMessage | undefined): void {
    if (!message) return;
    if ("event" in message) {
      for (const { listener } of [...(listeners.get(message.event) ?? [])]) {
        try {
          listener(message.payload);
        } catch (error) {
          // One failing listener must not keep the event from the others.
          reportError(error);
        }
      }
      return;
    }
    const call = calls.get(message.id);
    calls.delete(message.id);
    if ("error" in message) call?.reject(new Error(message.error));
    else call?.resolve(message.value);
  }

  Object.defineProperty(globals, names.receiver, {
    value: (texts: string[]) => {
      for (const text of texts) {
        try {
          receive(codec.decode(text) as HostMessage | undefined);
        } catch (error) {
          // Records within records, deeper than anything can read. The others are to arrive.
          reportError(error);
        }
      }
    },
  });

  Object.defineProperty(globals, names.fileInput, {
    value: (id: number, name: string, type: string) => {
      const input = document.createElement("input");
      input.type = "file";
      input.addEventListener("change", () => {
        receive({ id, value: new File([...input.files!], name, { type }) });
      });
      return input;
    },
  });

  addEventListener("resize", () => {
    if (outerWidth < minimum.width || outerHeight < minimum.height) {
      sendMessage({ operation: names.tooSmall, args: [] });
    }
  });

  // What the page leaves to the browser of these would open an empty window over this one, or the browser's tools.
  addEventListener("keydown", (event) => {
    const { key, keyCode, ctrlKey, shiftKey, altKey } = event;
    // Keyboards for other scripts have the codes of the Latin letters.
    const letter = ctrlKey ? String.fromCharCode(keyCode) : "";
    const isBrowsers =
      /^F(1|7|12)$/.test(key) || /^[HJNTU]$/.test(letter) || (letter === "C" && shiftKey);
    if (isBrowsers && !altKey && platform !== "darwin") event.preventDefault();
  });

  // The browser's own would cover this window with an empty one for a moment, which takes keys and presses.
  window.open = (address = "about:blank") => {
    // Of a double click, the first press has opened it.
    const isAgain = window.event instanceof UIEvent && window.event.detail > 1;
    const { href } = new URL(address, document.baseURI);
    if (!isAgain) sendMessage({ operation: names.openOutside, args: [href] });
    return null;
  };

  // The browser would offer to open any scheme with whatever program stands behind it.
  navigation.addEventListener("navigate", (event) => {
    const isKnown = /^(https?|mailto):/.test(event.destination.url);
    if (!isKnown && event.downloadRequest === null) event.preventDefault();
  });

  return {
    startArguments,
    call(operation, args) {
      return new Promise((resolve, reject) => {
        const id = (lastId += 1);
        sendMessage({ id, operation, args });
        calls.set(id, { resolve, reject });
      });
    },
    send(operation, args) {
      sendMessage({ operation, args });
    },
    listen(event, listener) {
      const entry = { listener };
      const group = listeners.get(event) ?? new Set();
      listeners.set(event, group.add(entry));
      return () => void group.delete(entry);
    },
  };
}

/**
 * What every document of a frame runs first: no policy keeps a call from reaching another machine, and F1 would
 * open the help of the browser.
 */
export const FRAME_SCRIPT = `delete globalThis.RTCPeerConnection; delete globalThis.webkitRTCPeerConnection;
  addEventListener("keydown", (event) => event.key === "F1" && event.preventDefault());`;

/** What every document of the page runs first: the page itself, and frames that share its process. */
export function createPageScript(options: {
  origin: string;
  preload: string;
  minimum: { width: number; height: number };
  startArguments: string[];
}): string {
  const names = {
    binding: BINDING_NAME,
    receiver: RECEIVER_NAME,
    fileInput: FILE_INPUT_NAME,
    tooSmall: TOO_SMALL,
    openOutside: OPEN_OUTSIDE,
  };
  return `if (window === window.top && location.origin === ${JSON.stringify(options.origin)}) {
  const port = (${openPagePort.toString()})(
    (${createPlainDataCodec.toString()})(),
    ${JSON.stringify(names)},
    ${JSON.stringify(options.minimum)},
    ${JSON.stringify(process.platform)},
    ${JSON.stringify(options.startArguments)},
  );
  (${options.preload})(port);
} else {
  ${FRAME_SCRIPT}
}`;
}
