/** How much of a document is drawn before it holds up the window. */

/** Bytes of UTF-8. What is longer is only edited. */
export const LARGE_MARKDOWN_PREVIEW_LIMIT = 200_000;
/** With more than these, every image waits to be asked for. */
export const INLINE_IMAGE_MANUAL_LOAD_LIMIT = 48;

/** Counts no further than it has to. */
export function getKnowledgeMarkdownByteLength(
  markdown: string,
  stopAfterBytes = Infinity,
): number {
  let bytes = 0;
  for (let place = 0; place < markdown.length && bytes <= stopAfterBytes; place += 1) {
    const unit = markdown.charCodeAt(place);
    if (unit <= 0x7f) bytes += 1;
    else if (unit <= 0x7ff) bytes += 2;
    else if ((unit & 0xfc00) === 0xd800 && (markdown.charCodeAt(place + 1) & 0xfc00) === 0xdc00) {
      bytes += 4;
      place += 1;
    } else bytes += 3;
  }
  return bytes;
}

/** Those that stand in the text with their address, as pasted screenshots do. */
export function countMarkdownImages(markdown: string): number {
  let count = 0;
  let place = markdown.indexOf("![");
  while (place !== -1) {
    const labelEnd = findUnescaped(markdown, "]", place + 2);
    if (labelEnd === -1) return count;
    let end = labelEnd + 1;
    if (markdown[end] === "(") {
      end = findClosingParenthesis(markdown, end + 1);
      if (end === -1) return count;
      count += 1;
    }
    place = markdown.indexOf("![", end);
  }
  return count;
}

function findUnescaped(text: string, character: string, start: number): number {
  for (let place = start; place < text.length; place += 1) {
    if (text[place] === "\\") place += 1;
    else if (text[place] === character) return place;
  }
  return -1;
}

/** The place behind it. */
function findClosingParenthesis(text: string, start: number): number {
  let depth = 1;
  for (let place = start; place < text.length; place += 1) {
    if (text[place] === "\\") place += 1;
    else if (text[place] === "(") depth += 1;
    else if (text[place] === ")") depth -= 1;
    if (depth === 0) return place + 1;
  }
  return -1;
}
