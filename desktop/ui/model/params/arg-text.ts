/** The arguments of a run as one editable text, quoted as in a shell. */

/** Nothing is refused: a quote that stays open ends with the text. */
export function parseArgs(text: string): string[] {
  const args: string[] = [];
  let arg: string | undefined;
  let quote: string | undefined;
  let isEscaped = false;
  for (const character of text) {
    if (isEscaped) {
      arg += character;
      isEscaped = false;
    } else if (character === "\\") {
      arg ??= "";
      isEscaped = true;
    } else if (character === quote) {
      quote = undefined;
    } else if (quote) {
      arg += character;
    } else if (character === '"' || character === "'") {
      arg ??= "";
      quote = character;
    } else if (!/\s/.test(character)) {
      arg = (arg ?? "") + character;
    } else if (arg !== undefined) {
      args.push(arg);
      arg = undefined;
    }
  }
  if (arg !== undefined) args.push(arg);
  return args;
}

export function formatArgForText(arg: string): string {
  return /^[^\s"'\\]+$/.test(arg) ? arg : `"${arg.replace(/["\\]/g, "\\$&")}"`;
}

export function argsToText(args: string[]): string {
  return args.map(formatArgForText).join(" ");
}
