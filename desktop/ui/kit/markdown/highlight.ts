/** Colours code. Loaded with the first block that has a language. */
import bash from "highlight.js/lib/languages/bash";
import css from "highlight.js/lib/languages/css";
import diff from "highlight.js/lib/languages/diff";
import javascript from "highlight.js/lib/languages/javascript";
import json from "highlight.js/lib/languages/json";
import markdown from "highlight.js/lib/languages/markdown";
import python from "highlight.js/lib/languages/python";
import sql from "highlight.js/lib/languages/sql";
import typescript from "highlight.js/lib/languages/typescript";
import xml from "highlight.js/lib/languages/xml";
import yaml from "highlight.js/lib/languages/yaml";
import { createLowlight } from "lowlight";
import type { CodeLanguage } from "./code-languages.ts";

const grammars = {
  bash,
  css,
  diff,
  javascript,
  json,
  markdown,
  python,
  sql,
  typescript,
  xml,
  yaml,
} satisfies Record<CodeLanguage, unknown>;

const lowlight = createLowlight(grammars);

/** The colours of the theme. */
type CodeColour =
  "keyword" | "string" | "number" | "name" | "comment" | "added" | "removed" | "strong";

const COLOURS: Record<string, CodeColour> = {
  keyword: "keyword",
  operator: "keyword",
  "selector-tag": "keyword",
  section: "keyword",
  string: "string",
  regexp: "string",
  char: "string",
  link: "string",
  number: "number",
  literal: "number",
  symbol: "number",
  bullet: "number",
  title: "name",
  name: "name",
  attr: "name",
  attribute: "name",
  property: "name",
  built_in: "name",
  type: "name",
  variable: "name",
  "template-variable": "name",
  "selector-class": "name",
  "selector-id": "name",
  "selector-attr": "name",
  "selector-pseudo": "name",
  comment: "comment",
  quote: "comment",
  meta: "comment",
  doctag: "comment",
  addition: "added",
  deletion: "removed",
  strong: "strong",
};

export interface CodePiece {
  text: string;
  colour?: CodeColour;
}

type Node = ReturnType<typeof lowlight.highlight>["children"][number];

/** The code in pieces that have one colour each; joined, they are the code. */
export function highlightCode(code: string, language: CodeLanguage): CodePiece[] {
  const pieces: CodePiece[] = [];
  function add(nodes: Node[], colour?: CodeColour): void {
    for (const node of nodes) {
      if (node.type === "element") {
        add(node.children as Node[], readColour(node.properties.className) ?? colour);
      } else if (node.type === "text") {
        const last = pieces.at(-1);
        // A blank has no colour.
        if (last && (last.colour === colour || !/\S/.test(node.value))) last.text += node.value;
        else pieces.push({ text: node.value, colour });
      }
    }
  }
  add(lowlight.highlight(language, code).children);
  return pieces;
}

function readColour(names: unknown): CodeColour | undefined {
  const [name] = names as string[];
  return COLOURS[name!.replace("hljs-", "")];
}
