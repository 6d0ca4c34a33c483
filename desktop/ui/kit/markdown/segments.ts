/**
 * Finds the blocks that the user opens in a text:
 *
 *     <details>
 *     <summary>What it did</summary>
 *     …
 *     </details>
 *
 * or all of it on one line. A text that streams in is read once: only its new lines are looked at.
 */
export type MarkdownSegment =
  { type: "markdown"; content: string } | { type: "details"; summary: string; content: string };

/** A text as far as it has been read. */
export interface MarkdownSegments {
  text: string;
  /** The segments by the dozen: while the text grows, all dozens but the last ones stay the same. */
  groups: MarkdownSegment[][];
  /** What its complete lines have told; the last line may still go on. */
  progress: Progress;
}

interface Progress {
  /** Where the next line begins. */
  end: number;
  /** The last of the segments so far. */
  last?: Group;
  /** Where the text begins that is in none of them. */
  start: number;
  /** The marks of the code block that is open: nothing within is a tag. */
  fence: string;
  /** Where the line before begins, if it may begin a block. */
  opening?: number;
  /**
   * A block that has begun. Until its last line comes, it is a text like any other. No other block of several
   * lines begins meanwhile: what would close that one closes this one.
   */
  block?: { before?: Group; summary: string; body: number };
}

/** Never changes, as the end of a block takes back what came after its beginning. */
interface Group {
  segments: MarkdownSegment[];
  before?: Group;
}

/** So many segments are drawn, and laid out by the browser, as one. */
const GROUP_SIZE = 24;

const OPENING = /^<details\b[^>]*>$/i;
const SUMMARY = /^<summary\b[^>]*>(.*)<\/summary\s*>$/i;
const CLOSING = /^<\/details\s*>$/i;
const ONE_LINE = /^<details\b[^>]*>\s*<summary\b[^>]*>(.*?)<\/summary\s*>(.*)<\/details\s*>$/i;
/** Without it, the expression above would search a long line again and again. */
const ONE_LINE_END = /<\/details\s*>$/i;
const FENCE = /^(?:`{3,}|~{3,})/;

export function readMarkdownSegments(text: string, earlier?: MarkdownSegments): MarkdownSegments {
  if (text === earlier?.text) return earlier;
  const isLonger = earlier && text.slice(0, earlier.text.length) === earlier.text;
  let progress: Progress = isLonger ? earlier.progress : { end: 0, start: 0, fence: "" };
  for (let end = text.indexOf("\n", progress.end); end !== -1; end = text.indexOf("\n", end + 1)) {
    progress = readLine(text, progress, end);
  }
  const { last, start } = readLine(text, progress, text.length);
  const groups: MarkdownSegment[][] = [];
  for (let group = addMarkdown(last, text.slice(start)); group; group = group.before) {
    groups.push(group.segments);
  }
  if (groups.length === 0) groups.push([{ type: "markdown", content: text }]);
  return { text, groups: groups.reverse(), progress };
}

function readLine(text: string, progress: Progress, end: number): Progress {
  const { end: lineStart, last, start, fence, opening, block } = progress;
  const line = text.slice(lineStart, end).trim();
  const next: Progress = { ...progress, end: end + 1, opening: undefined };
  const marks = FENCE.exec(line)?.[0];
  if (marks) return { ...next, fence: updateCodeFence(marks, fence) };
  if (fence || !line.startsWith("<")) return next;

  if (block && CLOSING.test(line)) {
    const details = createDetails(block.summary, text.slice(block.body, lineStart));
    return { ...next, last: add(block.before, details), start: next.end, block: undefined };
  }
  const [, title, content] = (ONE_LINE_END.test(line) && ONE_LINE.exec(line)) || [];
  if (title !== undefined && content !== undefined) {
    const before = addMarkdown(last, text.slice(start, lineStart));
    return { ...next, last: add(before, createDetails(title, content)), start: next.end };
  }
  if (block) return next;
  if (OPENING.test(line)) return { ...next, opening: lineStart };
  const summary = opening === undefined ? undefined : SUMMARY.exec(line)?.[1];
  if (summary === undefined) return next;
  const before = addMarkdown(last, text.slice(start, opening));
  return { ...next, block: { before, summary, body: next.end } };
}

/** The marks that are open after a line that begins with some. Other ones, and fewer, close nothing. */
function updateCodeFence(marks: string, fence: string): string {
  if (!fence) return marks;
  return marks.startsWith(fence) ? "" : fence;
}

function createDetails(summary: string, content: string): MarkdownSegment {
  return { type: "details", summary: summary.trim() || "Details", content: content.trim() };
}

function addMarkdown(last: Group | undefined, content: string): Group | undefined {
  return /\S/.test(content) ? add(last, { type: "markdown", content }) : last;
}

function add(last: Group | undefined, segment: MarkdownSegment): Group {
  if (!last || last.segments.length === GROUP_SIZE) return { segments: [segment], before: last };
  return { segments: [...last.segments, segment], before: last.before };
}
