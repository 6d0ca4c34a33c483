import { createKanbanBridgeScript } from "./bridge-script.ts";
import type { KanbanInjectedConfiguration } from "./values.ts";

/** Where a comment, the head, or an element whose inside is text and no markup begins. */
const LANDMARK = /<(?:!--|(?<head>head)(?=[\s>])|(?<name>script|style|textarea|title)(?!\w))/gi;

/**
 * Gives the first page of a board its `orvantaKanban`, and lets the scripts that stand in it run. The time it
 * takes grows with the length of the page alone, whatever somebody has written there.
 */
export function injectKanbanBridge(
  html: string,
  configuration: KanbanInjectedConfiguration,
  nonce: string,
): string {
  const bridge = createKanbanBridgeScript(configuration, nonce);
  const parts: string[] = [];
  let hasBridge = false;
  let done = 0;
  /** Takes over the page up to here. */
  const keep = (end: number) => {
    parts.push(html.slice(done, end));
    done = end;
  };

  LANDMARK.lastIndex = 0;
  for (let mark = LANDMARK.exec(html); mark; mark = LANDMARK.exec(html)) {
    const { head, name } = mark.groups!;
    if (!head && !name) {
      // "<!-->" is a whole comment.
      LANDMARK.lastIndex = findNext(html, /-->/g, mark.index + 2);
      continue;
    }
    const attributesStart = LANDMARK.lastIndex;
    const end = html.indexOf(">", attributesStart) + 1;
    if (end === 0) break; // The page ends within this tag.
    LANDMARK.lastIndex = end;
    if (head && !hasBridge) {
      keep(end);
      parts.push(bridge);
      hasBridge = true;
    }
    if (!name) continue;
    const attributes = html.slice(attributesStart, end - 1);
    if (name.toLowerCase() === "script" && !/(?<!\w)src\s*=/.test(attributes)) {
      keep(mark.index);
      parts.push(`<script nonce="${nonce}"${removeNonce(attributes)}>`);
      done = end;
    }
    LANDMARK.lastIndex = findNext(html, new RegExp(`</${name}(?!\\w)`, "gi"), end);
  }
  keep(html.length);
  return (hasBridge ? "" : bridge) + parts.join("");
}

function removeNonce(attributes: string): string {
  return attributes.replace(/(?<!\s)\s+nonce\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]+)/gi, "");
}

/** Where the text begins that is looked for; the end of the page when it isn't there. */
function findNext(html: string, text: RegExp, start: number): number {
  text.lastIndex = start;
  return text.exec(html)?.index ?? html.length;
}
