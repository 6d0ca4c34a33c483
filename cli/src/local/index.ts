/** The commands that work on a project folder of this machine. */
import { i18n } from "@orvanta/shared/i18n";
import { createCliError } from "../cli-error.ts";
import { asksForHelp } from "../help.ts";
import { prepareCliInvocation } from "../locale.ts";
import { createProcessAbortController } from "./interrupts.ts";

/**
 * The entries are both the words that parseCommand accepts and, through `as const`, the type that
 * lets the switch in main cover each case without a default.
 */
const COMMANDS = ["run", "json", "structure", "resolve-params"] as const;
const HELP_WORDS = ["help", "--help", "-h"];

type LocalCommand = (typeof COMMANDS)[number] | "help";

export async function main(
  args = process.argv.slice(2),
  { localeInitialized = false } = {},
): Promise<number> {
  const [word, ...rest] = localeInitialized ? args : prepareCliInvocation(args).argv;
  // The signal handlers stand before a command's module is loaded, so that an interrupt during a
  // slow import still aborts.
  const { signal } = createProcessAbortController();
  // The word is parsed before help is considered: `run --help` shows the help, but an unknown word
  // throws even with `--help` behind it.
  const command = parseCommand(word);
  // Each command loads only what it needs: a start is the most frequent thing that this tool does.
  switch (asksForHelp(rest) ? "help" : command) {
    case "run":
      return (await import("./run.ts")).runWorkflow(rest, { json: false, signal });
    case "json":
      return (await import("./run.ts")).runWorkflow(rest, { json: true, signal });
    case "structure":
      return (await import("./structure.ts")).printStructure(rest);
    case "resolve-params":
      return (await import("./resolve-params.ts")).resolveParams(rest, signal);
    case "help":
      process.stdout.write(`${i18n.t("localHelp", { ns: "cli" })}\n`);
      return 0;
  }
}

export function parseCommand(word: string | undefined): LocalCommand {
  if (word === undefined || HELP_WORDS.includes(word)) return "help";
  // `find` gives back the list's own literal, which has the narrow type without a cast.
  const command = COMMANDS.find((known) => known === word);
  if (!command) throw createCliError("unknownLocalCommand", { command: word });
  return command;
}
