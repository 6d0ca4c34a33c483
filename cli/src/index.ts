/**
 * The command `orvanta`: settles the language, hands the command line to the family of commands
 * that its first word names, and turns a failure that escapes them into one line.
 */
import { readFileSync } from "node:fs";
import { setDefaultAutoSelectFamilyAttemptTimeout } from "node:net";
import { explainDiskFailure } from "@orvanta/shared/errors";
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { ORVANTA_ARGUMENTS_ON_INPUT_ENV } from "@orvanta/shared/run-process";
import { exitWhenRead, watchOutput } from "orvanta/process";
import { prepareCliInvocation } from "./locale.ts";

/** A lost packet is sent again after a second. By itself, Node.js gives up an address after half of that. */
const ADDRESS_PATIENCE_MS = 2000;

const HELP_WORDS = ["help", "--help", "-h"];

export async function main(args = readCommandLine()): Promise<number> {
  const { argv } = prepareCliInvocation(args);
  const [command] = argv;
  if (command === "workspace") {
    const workspace = await import("./workspace/index.ts");
    await workspace.main(argv.slice(1), { localeInitialized: true });
    return typeof process.exitCode === "number" ? process.exitCode : 0;
  }
  if (command === undefined || HELP_WORDS.includes(command)) {
    process.stdout.write(`${i18n.t("rootHelp", { ns: "cli" })}\n`);
    return 0;
  }
  const local = await import("./local/index.ts");
  return local.main(argv, { localeInitialized: true });
}

/** Runs the process's own command line. It doesn't exit at once: that would cut piped output. */
export async function runCommandLine(): Promise<void> {
  setDefaultAutoSelectFamilyAttemptTimeout(ADDRESS_PATIENCE_MS);
  // From this repository's own `.npmrc`: what a workflow installs elsewhere follows other rules.
  delete process.env["npm_config_engine_strict"];
  watchOutput((reason) => {
    process.stderr.write(`${i18n.t("outputNotWritten", { ns: "cli", reason })}\n`);
  });
  let exitCode = 1;
  try {
    exitCode = await main();
  } catch (error) {
    process.stderr.write(`${translateOrvantaError(explainDiskFailure(error))}\n`);
  }
  await exitWhenRead(exitCode);
}

function readCommandLine(): string[] {
  if (process.env[ORVANTA_ARGUMENTS_ON_INPUT_ENV] !== "1") return process.argv.slice(2);
  // What this process starts has arguments of its own.
  delete process.env[ORVANTA_ARGUMENTS_ON_INPUT_ENV];
  return JSON.parse(readFileSync(0, "utf8"));
}

if (import.meta.main) await runCommandLine();
