/**
 * Draws Markdown as elements of the page's own. What a workflow or a model has written is never taken for
 * HTML, so that it can run nothing here: tags show as the text that they are.
 */
import type { MarkedToken, Token, Tokens } from "marked";
import { memo, type ReactNode } from "react";
import { Table } from "../lists/index.ts";
import { decodeCharacters, readEmbeddedImage, readLinkAddress } from "./addresses.ts";

/** A block, or a piece of its text. It is drawn again only when it has been read again. */
export const MarkdownToken = memo(function MarkdownToken({ token }: { token: Token }) {
  return renderToken(token as MarkedToken);
});

function renderToken(token: MarkedToken): ReactNode {
  switch (token.type) {
    case "heading": {
      // The page has headings of its own above it.
      const Heading = `h${Math.min(token.depth + 2, 6)}` as "h3";
      return <Heading>{renderTokens(token.tokens)}</Heading>;
    }
    case "paragraph":
      return <p>{renderTokens(token.tokens)}</p>;
    case "blockquote":
      return <blockquote>{renderTokens(token.tokens)}</blockquote>;
    case "code":
      return (
        <pre>
          <code>{token.text}</code>
        </pre>
      );
    case "hr":
      return <hr />;
    case "list": {
      const List = token.ordered ? "ol" : "ul";
      return (
        <List start={token.start === "" ? undefined : token.start}>
          {token.items.map((item, place) => (
            <li key={place}>{renderTokens(item.tokens)}</li>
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
    case "image": {
      const source = readEmbeddedImage(token.href);
      // Loading another one would tell its server of the run, and whatever stands in the address.
      if (!source) return renderLink(token.href, token.text || token.href);
      return <img src={source} alt={token.text} />;
    }
    case "text":
      return token.tokens ? renderTokens(token.tokens) : decodeCharacters(token.text);
    case "escape":
    case "html":
      return token.text;
    default:
      return undefined;
  }
}

/** A text that streams grows at its end, so that what has a place keeps it. */
function renderTokens(tokens: Token[]): ReactNode {
  return tokens.map((token, place) => <MarkdownToken key={place} token={token} />);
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
