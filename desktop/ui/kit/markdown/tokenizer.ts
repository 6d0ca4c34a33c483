import { Hooks, Lexer, type MarkedOptions, type Token, type Tokens, type TokensList } from "marked";
import { SVG_START } from "./addresses.ts";
import { ADDRESS, BLOCK_RULES, BlockTokenizer, LINE_BREAK, LONG_TEXT } from "./block-tokenizer.ts";
import { escapeWindowsPaths } from "./windows-paths.ts";

/** `encodeURIComponent` leaves the brackets of an SVG as they are, also that of "1) Rye". */
const SVG_TEXT = String.raw`${SVG_START}(?:[!-Z\\^-~]*svg%3e[%\dad]*\s*|[!-Z\\^-~]*$)`;
/**
 * Also one whose end hasn't come yet, be it that of its title: nobody wants to read it meanwhile. Its label has a
 * limit: behind a mere "![", one without would be read through millions of letters, and end in an error.
 */
const IMAGE = [
  String.raw`!\[((?:[^[\]]|\[[^[\]]*\]){0,999})\]\(\s*`,
  String.raw`(data:(?:image\/(?:[a-z+]+;base64,[a-z\d+/=\s]*|${SVG_TEXT})|[\w+/;=,%-]*$))`,
  String.raw`(?:"[^"\n]*"?\s*|'[^'\n]*'?\s*)?(?:(\))|$)`,
].join("");
const EMBEDDED_IMAGE = new RegExp(`^${IMAGE}`, "i");
/** What is read at once, however long it is. */
const EMBEDDED_DATA = new RegExp(String.raw`${IMAGE}|\]\(\s*data:[\w+/;=,%.-]*\)`, "gi");

const { breaks } = Lexer.rules.inline;
/** Pass over an address as a whole: letter by letter, that of a photo of 7 MB would end in an error. */
const INLINE_RULES = {
  ...breaks,
  blockSkip: new RegExp(
    breaks.blockSkip.source.replaceAll(String.raw`[^\\\(\)]`, String.raw`[^\\()]+(?=[\\()])`),
    "g",
  ),
};

/** No author goes as deep as this, and drawing it would take the page down. */
const MAX_DEPTH = 12;
/** Each mark without its end is looked for through the whole text. After so many, the others are taken for letters. */
const MAX_OPEN_MARKS = 200;

/** Of Chinese and Japanese, which put no space beside it. */
const WIDE_PUNCTUATION = /[[“”—…\u3001-\u303f\ufe30-\ufe4f\uff01-\uffee]&&[\p{P}\p{S}]]/v;
const EASTERN_LETTER =
  /[[\p{scx=Han}\p{scx=Bopo}\p{scx=Hira}\p{scx=Kana}\p{scx=Hang}]&&[\p{L}\p{N}]]/v;
/** No marked text begins with it, such as that of "张**、李**" or "____，____". */
const CLOSING_PUNCTUATION = /^[*_]+(?:[、，。；）】》」』]|：(?!\*))/;
/** Nor with these behind a word, such as that of “张**”. */
const CLOSING_BEHIND_WORD = /^\*+[,)”’]/;
const BOLD_PUNCTUATION = new RegExp(String.raw`^\*{2,3}${WIDE_PUNCTUATION.source}`, "v");
/** What is no mark, or lets one end although a word goes on. */
const PARTS_OF_WORDS = new RegExp(
  [
    // The "：" of "**价格：**五元".
    String.raw`${WIDE_PUNCTUATION.source}(?=\*\*)`,
    // The "%" of "**5%**的", and the last "+" of "**C++**、**C#**".
    String.raw`[[\p{P}\p{S}]--[*_~]](?=\*{2,3}(?:${EASTERN_LETTER.source}|${WIDE_PUNCTUATION.source}\*\*))`,
    // The "~" of "3~5" or "-8℃~-2℃".
    String.raw`(?<=[\p{L}\p{N}\p{Sc}\p{So}\p{Pe}%])~(?=[\p{L}\p{N}\p{Sc}\p{Ps}\-−])`,
    // The "*" of "3*5" or "138****5678".
    String.raw`(?<=\d)\*+(?=\d)`,
    // More signs than anybody sets as marks.
    String.raw`\*{5,}|_{5,}`,
    // The "__" of "src/__tests__" or "__init__.py".
    String.raw`(?<!_)_{2,}(?!_)(?:(?<=[\/\\][\w\-]{0,50})|(?=[\w\-]{0,50}(?:[\/\\]|\.[a-z][a-z\d]{0,4}(?![\p{L}\p{N}_]))))`,
  ].join("|"),
  "gv",
);

/** Chinese stands in an address, but not right behind its server. */
const ADDRESS_END = new RegExp(
  String.raw`${WIDE_PUNCTUATION.source}|${EASTERN_LETTER.source}(?<=^(?:https?:\/\/)?[\w.\-]*\w(?::\d+)?.)`,
  "iv",
);

/** Spaces and punctuation tell where marks may end. In a text without spaces, some punctuation has to pass for letters. */
export class TextHooks extends Hooks {
  override emStrongMask(source: string): string {
    return source.replaceAll(PARTS_OF_WORDS, (part) => "a".repeat(part.length));
  }
}

export class TextTokenizer extends BlockTokenizer {
  /** In the text that is being read. */
  openMarks = 0;

  override emStrong(
    source: string,
    masked: string,
    previous = "",
  ): Tokens.Em | Tokens.Strong | undefined {
    const mark = masked.at(-source.length);
    if ((mark !== "*" && mark !== "_") || this.openMarks === MAX_OPEN_MARKS) return undefined;
    if (CLOSING_PUNCTUATION.test(source)) return undefined;
    // At the beginning of a text, marks may stand before anything.
    const isLikeBeginning =
      !CLOSING_BEHIND_WORD.test(source) &&
      (BOLD_PUNCTUATION.test(source) || (source.startsWith("**") && EASTERN_LETTER.test(previous)));
    const token = super.emStrong(source, masked, isLikeBeginning ? "" : previous);
    if (!token && /^[*_]+[^\s*_]/.test(source) && !/\w/.test(previous)) this.openMarks += 1;
    return token;
  }

  override del(source: string, masked: string, previous?: string): Tokens.Del | undefined {
    return masked.at(-source.length) === "~" ? super.del(source, masked, previous) : undefined;
  }

  /** Ends an address where a Chinese sentence goes on. */
  override url(source: string): Tokens.Link | undefined {
    const token = super.url(source);
    // "chownr@3.0.0" and "root@10.0.0.5" are no addresses of mails.
    if (token && /^mailto:.*\d$/.test(token.href)) return undefined;
    const end = token ? token.raw.search(ADDRESS_END) : -1;
    return end === -1 ? token : super.url(source.slice(0, end));
  }

  /** What stands in brackets keeps them, unless it leads somewhere. */
  override reflink(
    source: string,
    links: Lexer["tokens"]["links"],
  ): Tokens.Link | Tokens.Image | Tokens.Text | undefined {
    const token = super.reflink(source, links);
    const isName = token && "href" in token && !token.raw.includes("][");
    return isName && !ADDRESS.test(token.href) ? undefined : token;
  }

  override tag(source: string): Tokens.Tag | undefined {
    return LINE_BREAK.test(source) ? undefined : super.tag(source);
  }

  override br(source: string): Tokens.Br | undefined {
    const raw = LINE_BREAK.exec(source)?.[0] ?? super.br(source)?.raw.replace(/[ \t]+$/, "");
    return raw === undefined ? undefined : { type: "br", raw };
  }

  /** Takes an embedded image for one although its address is broken over lines, as many programs write it. */
  override link(source: string): Tokens.Link | Tokens.Image | undefined {
    const [raw, text, address, end] = EMBEDDED_IMAGE.exec(source) ?? [];
    if (raw === undefined) return super.link(source);
    const href = end ? address!.replaceAll(/\s/g, "") : "";
    const tokens = this.lexer.inlineTokens(text!);
    return { type: "image", raw, href, title: null, text: text!, tokens };
  }
}

/** Leaves as it is what nobody has written to be read: marks within marks, and texts without an end. */
export class TextLexer extends Lexer {
  #depth = 0;

  constructor(options: MarkedOptions) {
    super(options);
    this.tokenizer.rules.block = BLOCK_RULES;
    this.tokenizer.rules.inline = INLINE_RULES;
  }

  override blockTokens(source: string, tokens?: Token[], isClipped?: boolean): TokensList {
    const list = (tokens ?? []) as TokensList;
    this.#goDeeper(source, list, () => super.blockTokens(source, list, isClipped));
    return list;
  }

  override inlineTokens(source: string, tokens: Token[] = []): Token[] {
    const isLong =
      source.length > LONG_TEXT && source.replaceAll(EMBEDDED_DATA, "").length > LONG_TEXT;
    if (isLong) return addText(source, tokens);
    let text = source;
    if (this.#depth === 0) {
      (this.tokenizer as TextTokenizer).openMarks = 0;
      text = escapeWindowsPaths(source);
    }
    return this.#goDeeper(text, tokens, () => super.inlineTokens(text, tokens));
  }

  #goDeeper(source: string, tokens: Token[], read: () => Token[]): Token[] {
    if (this.#depth === MAX_DEPTH) return addText(source, tokens);
    this.#depth += 1;
    try {
      return read();
    } finally {
      this.#depth -= 1;
    }
  }
}

function addText(text: string, tokens: Token[]): Token[] {
  tokens.push({ type: "text", raw: text, text });
  return tokens;
}
