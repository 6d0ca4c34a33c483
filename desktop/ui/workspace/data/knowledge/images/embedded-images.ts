/** Within a link's brackets also one whose letters are broken over lines, as many programs write it. */
const EMBEDDED_IMAGE =
  /(?<=\]\(\s*)data:image\/[\w.+-]+;base64,[a-z\d+/=\s]+(?=\))|data:image\/[\w.+-]+;base64,[a-z\d+/=]+/gi;
/** A shorter address makes no text long. */
const LONG_ADDRESS = 1000;

/** The text without the letters that stand for images, which nobody reads, and the images by what stands there now. */
export function takeOutEmbeddedImages(markdown: string): {
  text: string;
  images: ReadonlyMap<string, string>;
} {
  const images = new Map<string, string>();
  const text = markdown.replaceAll(EMBEDDED_IMAGE, (address) => {
    if (address.length < LONG_ADDRESS) return address;
    const shortAddress = `embedded:${images.size}`;
    images.set(shortAddress, address.replaceAll(/\s/g, ""));
    return shortAddress;
  });
  return { text, images };
}
