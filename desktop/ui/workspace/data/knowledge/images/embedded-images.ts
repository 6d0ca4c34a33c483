import { CODE_BLOCK } from "../../../../model/output/index.ts";

/** Within a link's brackets also one whose letters are broken over lines, as many programs write it. */
const EMBEDDED_IMAGE =
  /(?<=\]\(\s*)data:image\/[\w.+-]+;base64,[a-z\d+/=\s]+(?=\))|data:image\/[\w.+-]+;base64,[a-z\d+/=]+/;
const BLOCK_OR_IMAGE = new RegExp(`${CODE_BLOCK.source}|${EMBEDDED_IMAGE.source}`, "gim");
/** A shorter address makes no text long. */
const LONG_ADDRESS = 1000;

/** The text without the letters that stand for images, which nobody reads, and the images by what stands there now. */
export function takeOutEmbeddedImages(markdown: string): {
  text: string;
  images: ReadonlyMap<string, string>;
} {
  const images = new Map<string, string>();
  const text = markdown.replaceAll(BLOCK_OR_IMAGE, (piece) => {
    if (piece.length < LONG_ADDRESS || !/^data:/i.test(piece)) return piece;
    const shortAddress = `embedded:${images.size}`;
    images.set(shortAddress, piece.replaceAll(/\s/g, ""));
    return shortAddress;
  });
  return { text, images };
}
