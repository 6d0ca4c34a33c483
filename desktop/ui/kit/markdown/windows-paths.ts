import { CODE } from "./block-tokenizer.ts";

/** A drive, a folder that is named by its place, a server, or a folder with "__init__.py" in it. */
const START =
  /(?<![\w.\\])(?:[a-z]:|\.{1,2}(?=\\\.?[a-z\d])|%\w+%|\\\\[^\s\\`]+|\w+(?=(?:\\[\w.-]+)*\\__\w))/;
/** Some names have blanks, such as "Program Files". */
const FOLDER = /\\(?!\\)[^\\\s`]*(?:(?: [^\\\s`]+){1,4}(?=\\))?/;
/** In code, a backslash is no mark. */
const PATH_OR_CODE = new RegExp(`${START.source}(?:${FOLDER.source})+|${CODE.source}`, "gi");

/** A backslash with the signs that it would turn into text, and vanish. Two asterisks may end a bold path. */
const MARK = /\\((?=\*\*(?!\.?[\w\\*]))|_+|[!-/:-@[-`{-~]|(?![\p{L}\p{N}]))/gu;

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
