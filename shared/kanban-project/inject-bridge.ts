import { createKanbanBridgeScript } from "./bridge-script.ts";
import type { KanbanInjectedConfiguration } from "./values.ts";

/** A comment, the beginning of the head, or an element whose inside is text and no markup. */
const LANDMARK =
  /<!--.*?(?:-->|$)|(?<head><head(?:\s[^>]*)?>)|<(?<name>script|style|textarea|title)(?!\w)(?<attributes>[^>]*)>/gis;

/** Gives the first page of a board its `orvantaKanban`, and lets the scripts that stand in it run. */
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
    const { head, name, attributes = "" } = mark.groups!;
    if (head && !hasBridge) {
      keep(LANDMARK.lastIndex);
      parts.push(bridge);
      hasBridge = true;
    }
    if (!name) continue;
    if (name.toLowerCase() === "script" && !/(?<!\w)src\s*=/.test(attributes)) {
      keep(mark.index);
      parts.push(`<script nonce="${nonce}"${removeNonce(attributes)}>`);
      done = LANDMARK.lastIndex;
    }
    LANDMARK.lastIndex = findEnd(html, name, LANDMARK.lastIndex);
  }
  keep(html.length);
  return (hasBridge ? "" : bridge) + parts.join("");
}

function removeNonce(attributes: string): string {
  return attributes.replace(/\s+nonce\s*=\s*(?:"[^"]*"|'[^']*'|[^\s>]+)/gi, "");
}

/** Where the element's closing tag begins; the end of the page when it has none. */
function findEnd(html: string, name: string, start: number): number {
  const closing = new RegExp(`</${name}(?!\\w)`, "gi");
  closing.lastIndex = start;
  return closing.exec(html)?.index ?? html.length;
}
