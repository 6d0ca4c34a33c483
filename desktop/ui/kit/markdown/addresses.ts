/** The texts and addresses in Markdown that is not trusted. */

const CHARACTER = /&(?:#\d+|#x[\da-f]+|[a-z][a-z\d]*);/gi;
/** How an SVG begins whose text stands in its address, maybe behind a new line. */
export const SVG_START = String.raw`svg\+xml[\w;=-]*,[%\dad]*%3c`;
/** Within an image, an SVG runs no script and loads nothing. */
const EMBEDDED_IMAGE = new RegExp(
  String.raw`^data:image\/(?:(?:png|jpe?g|webp|gif|svg\+xml);base64,[a-z\d+/=]+|${SVG_START}\S+)$`,
  "i",
);
const LINK_PROTOCOLS = ["http:", "https:", "mailto:"];

/** The text with the characters that it names, such as `&lt;`. */
export function decodeCharacters(text: string): string {
  return text.replaceAll(CHARACTER, (name) => {
    return new DOMParser().parseFromString(name, "text/html").body.textContent || name;
  });
}

/** None for an address that does something else than to open a page, or that leads into this one. */
export function readLinkAddress(address: string): string | undefined {
  const text = decodeCharacters(address);
  if (!URL.canParse(text)) return undefined;
  const { protocol, href } = new URL(text);
  return LINK_PROTOCOLS.includes(protocol) ? href : undefined;
}

export function readEmbeddedImage(address: string): string | undefined {
  return EMBEDDED_IMAGE.test(address) ? address : undefined;
}

/** The whole address of an image that a server holds. */
export function readRemoteImage(address: string): string | undefined {
  const url = URL.parse(address);
  return url && /^https?:$/.test(url.protocol) ? url.href : undefined;
}
