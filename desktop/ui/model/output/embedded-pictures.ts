/** In Markdown. Shows all that stands in it. */
export const CODE_BLOCK = /^[ >]*(`{3,}(?!.*?`)|~{3,})[^]*?(?:^[ >]*\1|(?![^]))/;
/** With the end of the label before it, and the title that may follow. Its letters may be broken over lines. */
const ADDRESS =
  /\]\(\s*data:image\/(?:[\w.+-]+;base64,[a-z\d+/=\s]*|svg\+xml[\w;=-]*,[%\dad]*%3c[^\s[\]]*svg%3e[%\dad]*\s*)(?:"[^"\n]*"\s*|'[^'\n]*'\s*)?\)/;
/** Such as "Speed [m/s]". */
const LABEL = /[^[\]]*(?:\[[^[\]]*\][^[\]]*){0,9}/;
const BLOCK_OR_PICTURE = new RegExp(
  // A paragraph that is a picture without a label goes with the empty lines below it.
  String.raw`${CODE_BLOCK.source}|(?<!.\r?\n)^!\[${ADDRESS.source}\s*|!\[(${LABEL.source})${ADDRESS.source}`,
  "gim",
);

/** The text as somebody wants to have it elsewhere: the label of each picture in place of its thousands of letters. */
export function readTextWithoutPictures(markdown: string): string {
  const text = markdown.replaceAll(BLOCK_OR_PICTURE, (piece, block?: string, label = "") =>
    block ? piece : label,
  );
  // Whoever copies a picture alone wants nothing else.
  return text.trimEnd() || markdown;
}
