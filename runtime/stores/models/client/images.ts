/** How the pictures begin that every vendor takes. */
const BEGINNINGS: [beginning: RegExp, mediaType: string][] = [
  [/^\x89PNG/, "image/png"],
  [/^\xff\xd8\xff/, "image/jpeg"],
  [/^GIF8/, "image/gif"],
  [/^RIFF.{4}WEBP/s, "image/webp"],
];

/** Where a picture is. One that a program has as bytes or as base64 goes along as a data URL. */
export function createImageUrl({ image, mediaType }: Record<string, unknown>): string {
  // Every address holds a letter that base64 has not.
  const isAddress = typeof image === "string" ? /[^\w+/=\s-]/.test(image) : image instanceof URL;
  if (isAddress) return correctType(String(image));
  // A buffer that was stored as JSON meanwhile becomes one again.
  const bytes =
    typeof image === "string" ? Buffer.from(image, "base64") : Buffer.from(image as Uint8Array);
  const type = findKnownType(bytes) ?? mediaType ?? "application/octet-stream";
  return `data:${type};base64,${bytes.toString("base64")}`;
}

/** A file's data URL has the type that its name tells. Every other address stays as it is. */
function correctType(address: string): string {
  const [, type = "", start] = /^data:([^;,]*)(?:;[^,]*)?;base64,(.{0,16})/i.exec(address) ?? [];
  const knownType = start && findKnownType(Buffer.from(start, "base64"));
  return knownType ? `data:${knownType}${address.slice("data:".length + type.length)}` : address;
}

/** Vendors look as well, and refuse a picture of another kind than it is said to be. */
function findKnownType(bytes: Buffer): string | undefined {
  const start = bytes.toString("latin1", 0, 12);
  return BEGINNINGS.find(([beginning]) => beginning.test(start))?.[1];
}
