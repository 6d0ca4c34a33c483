/**
 * Markdown as a list of blocks: paragraphs, lists, tables and the like.
 *
 * A text that streams in grows at its end, so only its last blocks are read again. Those before them
 * stay the same objects, and are drawn once.
 */
import type { Lexer, MarkedToken, Token, Tokens } from "marked";
import type { Definition } from "./block-tokenizer.ts";
import { TextHooks, TextLexer, TextTokenizer } from "./tokenizer.ts";

type Definitions = Lexer["tokens"]["links"];

export interface MarkdownBlocks {
  text: string;
  /** The blocks by the dozen, so that a long text costs no more than a short one when it grows. */
  groups: MarkedToken[][];
  /** Where links take their addresses from that don't name them. */
  definitions: Definitions;
}

const GROUP_SIZE = 12;

/** A new line can still join the last two blocks: the items of a list, or a paragraph that goes on. */
const OPEN_BLOCKS = 2;

const options = {
  gfm: true,
  breaks: true,
  hooks: new TextHooks(),
  tokenizer: new TextTokenizer(),
};

export function readMarkdownBlocks(source: string, earlier?: MarkdownBlocks): MarkdownBlocks {
  const text = source.includes("\r") ? source.replaceAll(/\r\n?/g, "\n") : source;
  if (text === earlier?.text) return earlier;
  const isLonger = earlier && text.slice(0, earlier.text.length) === earlier.text;
  if (!isLonger) return readAll(text);

  const last = earlier.groups.slice(-2).flat();
  const open = last.splice(countSettledBlocks(last));
  const start = earlier.text.length - open.reduce((length, { raw }) => length + raw.length, 0);
  const { blocks, definitions } = lex(text.slice(start), earlier.definitions);
  // What a link refers to may stand behind it, and still grow itself.
  const isNew = (token: Token) => hasNewDefinition(token, earlier.definitions);
  if (open.some(isNew) || blocks.some(isNew)) return readAll(text);
  const groups = [...earlier.groups.slice(0, -2), ...group([...last, ...blocks], GROUP_SIZE)];
  return { text, groups, definitions };
}

function readAll(text: string): MarkdownBlocks {
  const { blocks, definitions } = lex(text);
  return { text, groups: group(blocks, GROUP_SIZE), definitions };
}

function lex(text: string, known: Definitions = {}) {
  const lexer = new TextLexer(options);
  Object.assign(lexer.tokens.links, known);
  const blocks = lexer.lex(text);
  return { blocks: blocks as MarkedToken[], definitions: blocks.links };
}

export function group<Piece>(pieces: Piece[], size: number): Piece[][] {
  return Array.from({ length: Math.ceil(pieces.length / size) }, (_, place) =>
    pieces.slice(place * size, (place + 1) * size),
  );
}

/** Whoever speaks again leads nowhere again: only the name matters then. */
function hasNewDefinition(token: Token, known: Definitions): boolean {
  const { type, tag, tokens, items } = token as Definition & { items?: Token[] };
  if (type === "def") return !tokens || !known[tag];
  return [tokens, items].some((inner) => inner?.some((token) => hasNewDefinition(token, known)));
}

function countSettledBlocks(blocks: MarkedToken[]): number {
  let open = 0;
  const place = blocks.findLastIndex(({ type }) => type !== "space" && ++open === OPEN_BLOCKS);
  // An indented line would be code without the block before it.
  return Math.max(/^(?: {4}|\t)/.test(blocks[place]?.raw ?? "") ? place - 1 : place, 0);
}

/** Whether the end of a code block has come; until then each new piece of the text belongs to it. */
export function isClosedCode({ raw }: Tokens.Code): boolean {
  const code = raw.trim();
  const marks = /^[`~]*/.exec(code)![0];
  const lastLine = code.lastIndexOf("\n") + 1;
  return lastLine > 0 && code.slice(lastLine).trimStart().startsWith(marks);
}
