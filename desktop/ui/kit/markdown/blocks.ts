/**
 * Markdown as a list of blocks: paragraphs, lists, tables and the like.
 *
 * A text that streams in grows at its end, so only its last blocks are read again. Those before them
 * stay the same objects, and are drawn once.
 */
import { Lexer, type MarkedToken } from "marked";

export interface MarkdownBlocks {
  text: string;
  blocks: MarkedToken[];
  /** Whether links take their addresses from somewhere else in the text. */
  hasDefinitions: boolean;
}

/** A new line can still join the last two blocks: the items of a list, or a paragraph that goes on. */
const OPEN_BLOCKS = 2;

export function readMarkdownBlocks(source: string, earlier?: MarkdownBlocks): MarkdownBlocks {
  const text = source.replaceAll(/\r\n?/g, "\n");
  if (text === earlier?.text) return earlier;
  if (!earlier || earlier.hasDefinitions || !text.startsWith(earlier.text)) return readAll(text);

  const settled = findSettledBlocks(earlier.blocks);
  const open = earlier.blocks.slice(settled.length);
  const start = earlier.text.length - open.reduce((length, { raw }) => length + raw.length, 0);
  const { blocks, hasDefinitions } = readAll(text.slice(start));
  if (hasDefinitions) return readAll(text);
  return { text, blocks: [...settled, ...blocks], hasDefinitions };
}

function readAll(text: string): MarkdownBlocks {
  const blocks = Lexer.lex(text, { gfm: true, breaks: true });
  const hasDefinitions = Object.keys(blocks.links).length > 0;
  return { text, blocks: blocks as MarkedToken[], hasDefinitions };
}

function findSettledBlocks(blocks: MarkedToken[]): MarkedToken[] {
  let open = 0;
  const place = blocks.findLastIndex(({ type }) => type !== "space" && ++open === OPEN_BLOCKS);
  return blocks.slice(0, Math.max(place, 0));
}
