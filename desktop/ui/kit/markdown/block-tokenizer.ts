import { Lexer, Tokenizer, type Token, type Tokens } from "marked";

/** A log that somebody shows as a text may be one paragraph. */
export const LONG_TEXT = 10_000;
/** Is cut, too: twice as many lines that go on with one item take four times as long to read. */
const LONG_LIST = 100_000;
/** May make a heading of the line above it. */
const UNDERLINE = /\n {0,3}(?:=+|-+)[ \t]*(?:\n|$)/;
const UNDERLINED_LINE = /^(?! *[=-]+[ \t]*\n)[^\n]+\n *(?:={3,}|-{3,})[ \t]*$/;
/** Signs that are text themselves. */
const LINE_OF_SIGNS = /^\n {0,3}(?:=+|--)[ \t]*(?:\n|$)/;
const BLANK_LINE = /^[ \t]*(?:\n|$)/;

/** ">" quotes nothing there. */
const COMPARISON = /^ {0,3}>[\d=]/;

/** May also be empty. "N/A", the place of a file on a drive and what somebody has said are none. */
export const ADDRESS =
  /^(?:$|[#/]|\.{1,2}\/|[a-z][a-z\d+.-]*:\/\/|(?:mailto|tel|data):|[^:@]*[^:@.]\.[a-z]\w{1,3}(?:$|[/?#]))/i;

/** With the end of its line, which breaks there anyway, or the blanks before the next one. */
export const LINE_BREAK = /^<br\s*\/?>[ \t]*\n?/i;

export const CODE = /(?<!`)(`+)(?!`)[^]*?[^`]\1(?!`)/g;
const CELL_BORDER = /(?<!\\)\|/g;

/** A piece of a paragraph that goes on in the next one. */
export interface CutParagraph extends Tokens.Paragraph {
  isCut?: boolean;
}

/** What links refer to by its name. Where it may as well be a text, it is also drawn as one. */
export interface Definition extends Tokens.Def, Partial<Pick<CutParagraph, "tokens" | "isCut">> {}

/** A line that begins with a comparison goes on with the text above it. */
function joinComparisons({ source, flags }: RegExp): RegExp {
  return new RegExp(source.replaceAll(" {0,3}>", String.raw` {0,3}>(?![\d=])`), flags);
}

const { gfm } = Lexer.rules.block;
export const BLOCK_RULES = {
  ...gfm,
  lheading: joinComparisons(gfm.lheading),
  lheadingAfterDef: joinComparisons(gfm.lheadingAfterDef),
  paragraph: joinComparisons(gfm.paragraph),
  table: joinComparisons(gfm.table),
};

/** Takes lines for text that only look like the marks of something else: they would lose some of their signs. */
export class BlockTokenizer extends Tokenizer {
  override paragraph(source: string): CutParagraph | undefined {
    return this.#keepBlanks(this.#cutParagraph(source));
  }

  override text(source: string): Tokens.Text | undefined {
    return this.#keepBlanks(super.text(source));
  }

  /** Those before its lines: in YAML they have a meaning, and numbers are aligned by them. */
  #keepBlanks<Text extends Tokens.Paragraph | Tokens.Text>(token?: Text): Text | undefined {
    if (token) token.text = this.lexer.inlineQueue.at(-1)!.src = token.raw;
    return token;
  }

  /** Lines that stand further left than the text of their item go on with it. The leftmost one begins where it does. */
  override list(source: string): Tokens.List | undefined {
    const { inlineQueue } = this.lexer;
    const start = inlineQueue.length;
    const end = source.length > LONG_LIST ? source.lastIndexOf("\n", LONG_LIST) + 1 : 0;
    const list = super.list(source.slice(0, end || undefined));
    const moved = new Map(list?.items.flatMap(moveLines));
    for (const text of moved.size > 0 ? inlineQueue.slice(start) : []) {
      text.src = text.src.replaceAll(/^ +.*/gm, (line) => moved.get(line) ?? line);
    }
    return list;
  }

  /** Cuts a long one at the end of a line, or of a word: nothing then has to be read, drawn or laid out as a whole. */
  #cutParagraph(source: string): CutParagraph | undefined {
    const reach = source.slice(0, LONG_TEXT);
    if (reach.length === source.length || /\]\(\s*data:/.test(reach))
      return super.paragraph(source);
    const end =
      reach.lastIndexOf("\n") + 1 ||
      reach.lastIndexOf(" ") + 1 ||
      reach.replace(/[\uD800-\uDBFF]$/, "").length;
    const token: CutParagraph | undefined = super.paragraph(reach.slice(0, end));
    if (token && token.raw.length >= end - 1) token.isCut = !BLANK_LINE.test(source.slice(end));
    return token;
  }

  /**
   * Makes a heading of one line, not of a sum, or of the words above a signature or a list that has just begun.
   * Doesn't look through a long paragraph, again for each of its pieces.
   */
  override lheading(source: string): Tokens.Heading | undefined {
    const reach = source.slice(0, LONG_TEXT);
    const isPossible = reach.length === source.length || UNDERLINE.test(reach);
    const token = isPossible ? super.lheading(source) : undefined;
    if (!token || UNDERLINED_LINE.test(token.raw)) return token;
    this.lexer.inlineQueue.pop();
    const end = token.raw.lastIndexOf("\n");
    const lines = this.paragraph(source.slice(0, end));
    if (lines?.raw.length === end) lines.isCut = LINE_OF_SIGNS.test(source.slice(end));
    return lines as Token | undefined as Tokens.Heading | undefined;
  }

  override def(source: string): Definition | undefined {
    const token = super.def(source);
    const isLine = /paragraph|text/.test(this.lexer.state.lastToken?.type ?? "");
    if (!token || isLine || ADDRESS.test(token.href)) return token;
    const rest = source.slice(token.raw.length);
    // The line may still go on, and be none.
    if (rest === "") return undefined;
    return { ...token, isCut: /^\n.*\S/.test(rest), tokens: this.lexer.inline(token.raw) };
  }

  override blockquote(source: string): Tokens.Blockquote | undefined {
    return COMPARISON.test(source) ? undefined : super.blockquote(source);
  }

  /** Where a row has too many cells, its code holds some of the signs that stand between them. */
  override table(source: string): Tokens.Table | undefined {
    const token = super.table(source);
    if (!token?.raw.includes("`")) return token;
    const lines = token.raw.split("\n").slice(2);
    token.rows = token.rows.map((row, place) => {
      const line = lines[place]!;
      if (splitRow(line).length <= row.length) return row;
      const cells = splitRow(line.replaceAll(CODE, (code) => code.replaceAll(CELL_BORDER, "\\|")));
      return row.map((cell, column) => {
        const text = cells[column]?.trim().replaceAll("\\|", "|") ?? "";
        return { ...cell, text, tokens: this.lexer.inline(text) };
      });
    });
    return token;
  }

  override html(source: string): Tokens.HTML | undefined {
    return LINE_BREAK.test(source.trimStart()) ? undefined : super.html(source);
  }
}

/** Lines further left than the text of their item have all their blanks, and others only those beyond it. */
function moveLines({ raw, text }: Tokens.ListItem): [line: string, moved: string][] {
  const [start] = /^ *\S+ */.exec(raw)!;
  let margin = start.length;
  for (const [, blanks] of raw.matchAll(/\n( *)(?=\S)/g)) margin = Math.min(margin, blanks!.length);
  if (margin === start.length) return [];
  const written = raw.split("\n").slice(1);
  const lines = text.split("\n").slice(1);
  return lines.map((line, place) => [line, written[place]!.slice(margin)]);
}

function splitRow(row: string): string[] {
  return row
    .trim()
    .replaceAll(/^\||(?<!\\)\|$/g, "")
    .split(CELL_BORDER);
}
