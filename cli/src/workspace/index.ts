/** The commands that work with projects on the Orvanta Server. Each is loaded when it is called. */
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { createCliError } from "../cli-error.ts";
import { asksForHelp } from "../help.ts";
import { prepareCliInvocation } from "../locale.ts";
import { parseArgs, type ParsedWorkspaceArgs } from "./arguments.ts";
import { loadCliEnv } from "./environment.ts";

type Command = (parsed: ParsedWorkspaceArgs) => Promise<void>;

/**
 * Compared with the command alone; `main` looks for a help option behind another command by
 * itself.
 */
const HELP_WORDS = ["", "help", "--help", "-h"];

/** They hand whatever they don't know to the workflow. */
const WORKFLOW_COMMANDS = ["run", "debug-node"];

/**
 * A Map finds nothing for words such as "constructor", which a plain object would answer with an
 * inherited member.
 */
const COMMANDS = new Map<string, () => Promise<Command>>([
  ["login", async () => (await import("./sign-in/login.ts")).commandLogin],
  ["logout", async () => (await import("./sign-in/status.ts")).commandLogout],
  ["status", async () => (await import("./sign-in/status.ts")).commandStatus],
  ["health", async () => (await import("./server/health.ts")).commandHealth],
  ["pack", async () => (await import("./pack.ts")).commandPack],
  ["upload", async () => (await import("./upload.ts")).commandUpload],
  ["preparation", async () => (await import("./server/preparation.ts")).commandPreparation],
  ["download", async () => (await import("./download/index.ts")).commandDownload],
  ["publish", async () => (await import("./publish.ts")).commandPublish],
  ["run", async () => (await import("./remote-runs.ts")).commandRun],
  ["debug-node", async () => (await import("./remote-runs.ts")).commandDebugNode],
  ["versions", async () => (await import("./remote-runs.ts")).commandVersions],
]);

/** A command that failed on the server sets the exit code of the process; any other failure is thrown. */
export async function main(
  args = process.argv.slice(2),
  { localeInitialized = false } = {},
): Promise<void> {
  // With `localeInitialized` the caller's arguments are taken as they are; otherwise the ones that
  // `prepareCliInvocation` hands back are parsed.
  const argv = localeInitialized ? args : prepareCliInvocation(args).argv;
  // The argument is evaluated before the call, so the `.env` files have filled the environment by
  // the time `parseArgs` runs. It gets the server that a file has named, or undefined where the
  // variable was set beforehand.
  const parsed = parseArgs(argv, loadCliEnv());
  const { command } = parsed;
  if (HELP_WORDS.includes(command)) return printHelp();
  const loadCommand = COMMANDS.get(command);
  if (!loadCommand) throw createCliError("unknownWorkspaceCommand", { command });
  const words = argv.slice(1);
  // What `run` and `debug-node` don't know may be meant for the workflow, so it is not reported
  // here, and `asksForHelp` decides whose help is wanted. For the others `--help` counts at any
  // place, as in `upload tea --help`, and an unknown option is told on stderr without stopping the
  // command.
  if (WORKFLOW_COMMANDS.includes(command)) {
    if (asksForHelp(words)) return printHelp();
  } else {
    if (words.includes("--help") || words.includes("-h")) return printHelp();
    for (const option of parsed.unknownOptions) {
      process.stderr.write(`${i18n.t("unknownOption", { ns: "cli", option })}\n`);
    }
  }
  // The module is loaded after the checks, so help and an unknown command don't wait for it.
  const runCommand = await loadCommand();
  await runCommand(parsed);
}

function printHelp(): void {
  process.stdout.write(`${i18n.t("workspaceHelp", { ns: "cli" })}\n`);
}

// Where another module imports this one, nothing runs by itself, and a failure of `main` is that
// caller's to handle.
if (import.meta.main) {
  await main().catch((error: unknown) => {
    process.stderr.write(`${translateOrvantaError(error)}\n`);
    // Setting the code instead of calling `process.exit` lets pending output be written before the
    // process ends.
    process.exitCode = 1;
  });
}
