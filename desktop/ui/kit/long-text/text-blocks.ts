const MAX_LINES = 200;
const MAX_CHARACTERS = 20_000;

interface TextBlock {
  text: string;
  /** Roughly, as long as nobody has drawn it. */
  lineCount: number;
}

/** Cuts a text behind its lines, and a line that is too long for a block within. Joined, they are the text. */
export function cutIntoBlocks(text: string): TextBlock[] {
  const blocks: TextBlock[] = [];
  for (let start = 0; start < text.length; start += blocks.at(-1)!.text.length) {
    blocks.push(readBlock(text, start));
  }
  return blocks;
}

function readBlock(text: string, start: number): TextBlock {
  const reach = text.slice(start, start + MAX_CHARACTERS);
  const isLast = start + reach.length === text.length;
  let [end, lineCount] = [0, 0];
  while (lineCount < MAX_LINES) {
    const next = reach.indexOf("\n", end) + 1;
    if (next === 0) {
      if (isLast || end === 0) end = reach.length;
      break;
    }
    end = next;
    lineCount += 1;
  }
  // Nothing shows half a character.
  if (!isLast && isHighSurrogate(reach.charCodeAt(end - 1))) end -= 1;
  return { text: reach.slice(0, end), lineCount: Math.max(lineCount, Math.ceil(end / 100)) };
}

function isHighSurrogate(code: number): boolean {
  return code >= 0xd800 && code < 0xdc00;
}
