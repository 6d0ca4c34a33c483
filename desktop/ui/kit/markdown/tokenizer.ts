import { Tokenizer, type Tokens } from "marked";

/** Also one whose end hasn't come yet: nobody wants to read it meanwhile. */
const EMBEDDED_IMAGE = /^!\[([^\]]*)\]\(\s*(data:image\/[a-z+]+;base64,[a-z\d+/=\s]*)(?:(\))|$)/i;

/** A log that somebody shows as a text may be one paragraph. */
const LONG_PARAGRAPH = 10_000;
const BLANK_LINE = /^[ \t]*(?:\n|$)/;

/** A piece of a paragraph that goes on in the next one. */
export interface CutParagraph extends Tokens.Paragraph {
  isCut?: boolean;
}

export class TextTokenizer extends Tokenizer {
  /** Cuts a long one at the end of a line: nothing then has to be read, drawn or laid out as a whole. */
  override paragraph(source: string): CutParagraph | undefined {
    const reach = source.slice(0, LONG_PARAGRAPH);
    if (reach.length === source.length || /\]\(\s*data:/.test(reach))
      return super.paragraph(source);
    const end = reach.lastIndexOf("\n") + 1 || reach.replace(/[\uD800-\uDBFF]$/, "").length;
    const token: CutParagraph | undefined = super.paragraph(reach.slice(0, end));
    if (token && token.raw.length >= end - 1) token.isCut = !BLANK_LINE.test(source.slice(end));
    return token;
  }

  /** Takes an embedded image for one although its address is broken over lines, as many programs write it. */
  override link(source: string): Tokens.Link | Tokens.Image | undefined {
    const [raw, text, address, end] = EMBEDDED_IMAGE.exec(source) ?? [];
    if (raw === undefined) return super.link(source);
    const href = end ? address!.replaceAll(/\s/g, "") : "";
    return { type: "image", raw, href, title: null, text: text!, tokens: [] };
  }
}
