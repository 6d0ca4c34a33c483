const START = /(?<![\w.\\])(?:[a-z]:|\.{1,2}(?=\\\.?[a-z\d])|%\w+%|\\\\[\w.$-]+)/;
/** Some names have blanks, such as "Program Files". */
const FOLDER = /\\(?!\\)[^\\\s`]*(?:(?: [^\\\s`]+){1,4}(?=\\))?/;
/** There, a backslash is no mark. */
const CODE = /(?<!`)(`+)(?!`)[^]*?[^`]\1(?!`)/;
const PATH_OR_CODE = new RegExp(`${START.source}(?:${FOLDER.source})+|${CODE.source}`, "gi");

/** A backslash with the signs that it would turn into text, and vanish. Two asterisks may end a bold path. */
const MARK = /\\((?=\*\*(?:[^\w\\*.]|$))|_+|[!-/:-@[-`{-~]|(?![\p{L}\p{N}]))/gu;

/** Lets `C:\Users\_old` read as it stands. Whoever writes `C:\\Users` has cared for that. */
export function escapeWindowsPaths(text: string): string {
  if (!text.includes("\\")) return text;
  return text.replaceAll(PATH_OR_CODE, (part, code?: string) =>
    code ? part : part.replaceAll(MARK, (_, signs: string) => `\\\\${escapeSigns(signs)}`),
  );
}

function escapeSigns(signs: string): string {
  return signs.replaceAll(/./g, String.raw`\$&`);
}
