/** The server's end of a WebSocket, as far as texts go over it. */
import { createHash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";

/** From the protocol: with it a server proves that it speaks it. */
const PROTOCOL_ID = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";

const TEXT = 0x1;
const CLOSE = 0x8;
const IS_LAST = 0x80;
const MASK_BYTES = 4;

export function acceptWebSocket({ headers }: IncomingMessage, socket: Duplex): void {
  const proof = createHash("sha1").update(`${headers["sec-websocket-key"]}${PROTOCOL_ID}`);
  const lines = [
    "HTTP/1.1 101 Switching Protocols",
    "Upgrade: websocket",
    "Connection: Upgrade",
    `Sec-WebSocket-Accept: ${proof.digest("base64")}`,
  ];
  socket.write(`${lines.join("\r\n")}\r\n\r\n`);
}

/** Answers whether the other end keeps up. Where it doesn't, "drain" tells when it has caught up. */
export function sendText(socket: Duplex, text: string): boolean {
  return socket.write(createFrame(TEXT, Buffer.from(text)));
}

export function closeWebSocket(socket: Duplex): void {
  socket.end(createFrame(CLOSE, Buffer.alloc(0)));
}

/** Every text that comes, until the other end closes. `head` is what came with the request already. */
export async function* readTexts(socket: Duplex, head: Buffer): AsyncGenerator<string> {
  socket.unshift(head);
  let bytes = Buffer.alloc(0);
  let text = "";
  for await (const chunk of socket as AsyncIterable<Buffer>) {
    bytes = Buffer.concat([bytes, chunk]);
    for (let frame = readFrame(bytes); frame; frame = readFrame(bytes)) {
      bytes = bytes.subarray(frame.end);
      if (frame.kind === CLOSE) return;
      text += frame.content.toString();
      if (!frame.isLast) continue;
      yield text;
      text = "";
    }
  }
}

function createFrame(kind: number, content: Buffer): Buffer {
  const { length } = content;
  let head = Buffer.from([IS_LAST | kind, length]);
  if (length > 0xffff) {
    head = Buffer.from([IS_LAST | kind, 127, 0, 0, 0, 0, 0, 0, 0, 0]);
    head.writeBigUInt64BE(BigInt(length), 2);
  } else if (length > 125) {
    head = Buffer.from([IS_LAST | kind, 126, length >> 8, length & 0xff]);
  }
  return Buffer.concat([head, content]);
}

/** The first frame, once all of it is there. Browsers mask what they send. */
function readFrame(bytes: Buffer) {
  if (bytes.length < 2) return undefined;
  let length = bytes[1]! & 0x7f;
  let start = 2 + MASK_BYTES;
  if (length === 126) start += 2;
  else if (length === 127) start += 8;
  if (bytes.length < start) return undefined;
  if (length === 126) length = bytes.readUInt16BE(2);
  else if (length === 127) length = Number(bytes.readBigUInt64BE(2));
  const end = start + length;
  if (bytes.length < end) return undefined;
  const mask = bytes.subarray(start - MASK_BYTES, start);
  const content = bytes.subarray(start, end).map((byte, place) => byte ^ mask[place % MASK_BYTES]!);
  return {
    kind: bytes[0]! & 0xf,
    isLast: bytes[0]! >= IS_LAST,
    content: Buffer.from(content),
    end,
  };
}
