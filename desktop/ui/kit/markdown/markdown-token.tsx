/**
 * Draws Markdown as elements of the page's own. What a workflow or a model has written is never taken for
 * HTML, so that it can run nothing here: tags show as the text that they are.
 */
import type { MarkedToken, Token, Tokens } from "marked";
import { createElement, Fragment, memo, type ReactNode } from "react";
import { Table } from "../lists/index.ts";
import { LongText } from "../long-text/index.ts";
import { decodeCharacters, readLinkAddress } from "./addresses.ts";
import type { CutParagraph, Definition } from "./block-tokenizer.ts";
import { isClosedCode } from "./blocks.ts";
import { CodeBlock } from "./code-block.tsx";
import { MarkdownImage } from "./images.tsx";

/** A block. It is drawn again only when it has been read again, and then so is all that it holds. */
export const MarkdownBlock = memo(function MarkdownBlock({ token }: { token: Token }) {
  return renderToken(token);
});

function renderToken(anyToken: Token): ReactNode {
  const token = anyToken as MarkedToken;
  switch (token.type) {
    case "heading": {
      // The page has headings of its own above it.
      const Heading = `h${Math.min(token.depth + 2, 6)}` as "h3";
      return <Heading>{renderTokens(token.tokens)}</Heading>;
    }
    case "paragraph":
    case "def": {
      const { tokens, isCut }: CutParagraph | Definition = token;
      return tokens && <p data-cut={isCut || undefined}>{renderTokens(tokens)}</p>;
    }
    case "blockquote":
      return <blockquote>{renderTokens(token.tokens)}</blockquote>;
    case "code":
      return <CodeBlock code={token.text} info={token.lang} isClosed={isClosedCode(token)} />;
    case "hr":
      return <hr />;
    case "list": {
      const List = token.ordered ? "ol" : "ul";
      const numbers = token.items.map(({ raw }) => Number.parseInt(raw, 10));
      // Whoever writes the same number everywhere leaves it to the page to count.
      const areNumbered = token.ordered && numbers.some((number) => number !== numbers[0]);
      return (
        <List start={token.start === "" ? undefined : token.start}>
          {token.items.map((item, place) => (
            <li key={place} value={areNumbered ? numbers[place] : undefined}>
              {renderTokens(item.tokens)}
            </li>
          ))}
        </List>
      );
    }
    case "checkbox":
      return <input type="checkbox" checked={token.checked} readOnly disabled />;
    case "table":
      return (
        <Table>
          <table>
            <thead>{renderRow(token.header)}</thead>
            <tbody>{token.rows.map(renderRow)}</tbody>
          </table>
        </Table>
      );
    case "strong":
      return <strong>{renderTokens(token.tokens)}</strong>;
    case "em":
      return <em>{renderTokens(token.tokens)}</em>;
    case "del":
      return <del>{renderTokens(token.tokens)}</del>;
    case "codespan":
      return <code>{token.text}</code>;
    case "br":
      return <br />;
    case "link":
      return renderLink(token.href, renderTokens(token.tokens));
    case "image":
      return <MarkdownImage source={decodeCharacters(token.href)} alt={readPlainText(token)} />;
    case "text":
      return token.tokens ? renderTokens(token.tokens) : decodeCharacters(token.text);
    case "escape":
      return token.text;
    case "html":
      if (!token.block) return token.text;
      return (
        <p>
          <LongText text={token.text.trimEnd()} />
        </p>
      );
    default:
      return undefined;
  }
}

/** An image is named without the marks in its name. */
function readPlainText({ text = " ", tokens = [] }: { text?: string; tokens?: Token[] }): string {
  if (tokens.length === 0) return decodeCharacters(text);
  return tokens.map((token) => readPlainText(token as Partial<Tokens.Text>)).join("");
}

/**
 * A text that streams grows at its end, so that what has a place keeps it. Nothing stands between an element and
 * its pieces: a long text has a hundred thousand of them, and whatever is kept of each makes the page pause.
 */
function renderTokens(tokens: Token[]): ReactNode {
  const [first, ...others] = tokens;
  if (!first || others.length === 0) return first && renderToken(first);
  return createElement(Fragment, undefined, ...tokens.map(renderToken));
}

function renderRow(cells: Tokens.TableCell[], place = 0): ReactNode {
  return (
    <tr key={place}>
      {cells.map(({ header, align, tokens }, column) => {
        const Cell = header ? "th" : "td";
        return (
          <Cell key={column} style={{ textAlign: align ?? undefined }}>
            {renderTokens(tokens)}
          </Cell>
        );
      })}
    </tr>
  );
}

/** The host hands the address to the system's browser. */
function renderLink(address: string, content: ReactNode): ReactNode {
  const href = readLinkAddress(address);
  if (!href) return content;
  return (
    <a href={href} target="_blank" rel="noreferrer">
      {content}
    </a>
  );
}
