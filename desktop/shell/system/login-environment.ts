/** What the user's own shell sets, for an application that the system has started without it. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { createInterface } from "node:readline";

/** Before it, the user's own start-up files may print whatever they like. */
const MARK = "orvanta-environment:";
const PATIENCE_MS = 15_000;
/** Set while the shell is asked: its start-up files may start the application, which would ask again without end. */
const ASKED_VARIABLE = "ORVANTA_ASKS_SHELL";
/** They tell of the shell itself. */
const OWN_NAMES = ["SHLVL", "PWD", "OLDPWD", "_", ASKED_VARIABLE];

/**
 * Most tools set themselves up in a file that interactive shells alone read, and many users keep their keys there.
 * macOS starts applications even without a language.
 */
export async function completeEnvironment(
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
): Promise<void> {
  if (env[ASKED_VARIABLE]) return;
  const isMac = platform === "darwin";
  if (isMac && !env["LANG"]) env["LC_CTYPE"] ??= "UTF-8";
  const shell = env["SHELL"] || (isMac ? "/bin/zsh" : "/bin/sh");
  for (const options of isMac ? ["-ilc", "-lc"] : ["-ic"]) {
    const found = await readEnvironment(shell, options, env).catch(() => undefined);
    if (!found) {
      // Why not may quote what it has printed, and with it a key.
      console.warn(`[desktop-shell] "${shell} ${options}" doesn't tell its environment.`);
      continue;
    }
    const { PATH, ...others } = found;
    if (PATH) env["PATH"] = PATH;
    for (const [name, value] of Object.entries(others)) {
      if (!OWN_NAMES.includes(name)) env[name] ??= value;
    }
    return;
  }
}

async function readEnvironment(
  shell: string,
  options: string,
  env: NodeJS.ProcessEnv,
): Promise<Record<string, string> | undefined> {
  const program = `'${process.execPath.replaceAll("'", String.raw`'\''`)}'`;
  const command = `${program} -p '"${MARK}" + JSON.stringify(process.env)'`;
  const started = spawn(shell, [options, command], {
    env: { ...env, [ASKED_VARIABLE]: "1" },
    stdio: ["ignore", "pipe", "ignore"],
    // An interactive shell would take the terminal from whoever has started the application there.
    detached: true,
  });
  await once(started, "spawn");
  started.unref();
  const signal = AbortSignal.timeout(PATIENCE_MS);
  try {
    // Programs that the start-up files leave running hold the output open.
    for await (const line of createInterface({ input: started.stdout, signal })) {
      const [, environment] = line.split(MARK);
      if (environment) return JSON.parse(environment);
    }
  } finally {
    started.stdout.destroy();
  }
  // With whatever it waits for.
  if (signal.aborted && started.exitCode === null) process.kill(-started.pid!, "SIGKILL");
  return undefined;
}
