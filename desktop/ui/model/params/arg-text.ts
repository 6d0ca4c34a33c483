/** The arguments of a run as one editable text, quoted as in a shell. */

/**
 * Nothing is refused: a quote that stays open ends with the text. A backslash that has nothing to escape stands for
 * itself, as in the paths of Windows.
 */
export function parseArgs(text: string): string[] {
  const args: string[] = [];
  let arg: string | undefined;
  let quote: string | undefined;
  let isEscaped = false;
  for (const character of text) {
    if (isEscaped) {
      const canBeEscaped = quote ? [quote, "\\"].includes(character) : /[\s"']/.test(character);
      arg += canBeEscaped ? character : `\\${character}`;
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
  if (isEscaped) arg += "\\";
  if (arg !== undefined) args.push(arg);
  return args;
}

export function formatArgForText(arg: string): string {
  return /^[^\s"'\\]+$/.test(arg) ? arg : `"${arg.replace(/["\\]/g, "\\$&")}"`;
}

export function argsToText(args: string[]): string {
  return args.map(formatArgForText).join(" ");
}
