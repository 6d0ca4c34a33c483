/**
 * Carries plain data between the host and a page as text.
 *
 * JSON alone would turn an absent argument into null and refuse byte arrays and infinite numbers.
 * These few are written as marked records; everything else stays as it is and costs one look.
 */
export interface PlainDataCodec {
  /**
   * The texts to send, in this order. A large value comes in many: over the browser's pipe one long text
   * takes ten times as long.
   */
  encode(value: unknown): string[];
  /** The value, as soon as its last text is here; undefined until then. */
  decode(text: string): unknown;
}

/** Its source also runs in the page, so it uses nothing from outside itself. */
export function createPlainDataCodec(): PlainDataCodec {
  const MARK = "$plain";
  const PIECE_LENGTH = 60_000;
  /** Begins every text of a value but the last. */
  const MORE = "+";
  let received: string[] = [];

  function toBase64(bytes: Uint8Array): string {
    if (typeof Buffer === "function") {
      return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString("base64");
    }
    if ("toBase64" in bytes) return (bytes as unknown as { toBase64(): string }).toBase64();
    const chunks: string[] = [];
    for (let start = 0; start < bytes.length; start += 0x8000) {
      chunks.push(String.fromCharCode(...bytes.subarray(start, start + 0x8000)));
    }
    return btoa(chunks.join(""));
  }

  function fromBase64(text: string): Uint8Array {
    if (typeof Buffer === "function") return Buffer.from(text, "base64");
    if ("fromBase64" in Uint8Array) {
      return (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(text);
    }
    return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  }

  /** The value itself when JSON can hold it, else a copy with marks. */
  function mark(value: unknown): unknown {
    if (value === undefined) return { [MARK]: "absent" };
    if (typeof value === "number" && !Number.isFinite(value)) return { [MARK]: String(value) };
    if (typeof value !== "object" || value === null) return value;
    if (value instanceof ArrayBuffer)
      return { [MARK]: "bytes", data: toBase64(new Uint8Array(value)) };
    if (ArrayBuffer.isView(value)) {
      const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
      return { [MARK]: "bytes", data: toBase64(bytes) };
    }
    if (Array.isArray(value)) {
      let copy: unknown[] | undefined;
      for (let index = 0; index < value.length; index += 1) {
        const marked = mark(value[index]);
        if (marked !== value[index]) (copy ??= value.slice())[index] = marked;
      }
      return copy ?? value;
    }
    let changed: [string, unknown][] | undefined;
    for (const key in value) {
      const field = (value as Record<string, unknown>)[key];
      if (field === undefined) continue;
      const marked = mark(field);
      if (marked !== field) (changed ??= []).push([key, marked]);
    }
    const copy = changed ? Object.fromEntries([...Object.entries(value), ...changed]) : value;
    return Object.hasOwn(value, MARK) ? { [MARK]: "record", data: copy } : copy;
  }

  function unmark(value: unknown): unknown {
    if (typeof value !== "object" || value === null) return value;
    if (Array.isArray(value)) return value.map(unmark);
    const record = value as Record<string, unknown>;
    switch (record[MARK]) {
      case undefined:
        return unmarkFields(record);
      case "absent":
        return undefined;
      case "bytes":
        return fromBase64(record["data"] as string);
      case "record":
        return unmarkFields(record["data"] as Record<string, unknown>);
      default:
        return Number(record[MARK]);
    }
  }

  function unmarkFields(record: Record<string, unknown>): Record<string, unknown> {
    return Object.fromEntries(Object.entries(record).map(([key, field]) => [key, unmark(field)]));
  }

  return {
    encode(value) {
      const marked = mark(value);
      const json = JSON.stringify(marked);
      const texts: string[] = [];
      let start = 0;
      while (json.length - start > PIECE_LENGTH) {
        let end = start + PIECE_LENGTH;
        // The two halves of a character stay together.
        if ((json.charCodeAt(end) & 0xfc00) === 0xdc00) end += 1;
        texts.push(MORE + json.slice(start, end));
        start = end;
      }
      return [...texts, (marked === value ? "=" : "$") + json.slice(start)];
    },
    decode(text) {
      received.push(text.slice(1));
      if (text[0] === MORE) return undefined;
      const json = received.join("");
      received = [];
      const value: unknown = JSON.parse(json);
      return text[0] === "=" ? value : unmark(value);
    },
  };
}
