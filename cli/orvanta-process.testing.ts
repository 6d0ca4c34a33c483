/** Starts the real command for tests, away from the home and the language of whoever runs them. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { text } from "node:stream/consumers";
import type { TestContext } from "node:test";
import type { AsJson } from "@orvanta/shared/json";
import {
  ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX as EVENT_PREFIX,
  ORVANTA_HOST_PIPE_ENV,
} from "@orvanta/shared/run-process";
import { ReportFinder } from "@orvanta/shared/run-report";
import type { WorkflowExecutionReport, WorkflowRuntimeEvent } from "orvanta/runner";

const COMMAND = path.resolve(import.meta.dirname, "bin/orvanta.js");

/** Whatever was built before. */
const FROM_SOURCES = { WORKFLOW_LOCAL_SOURCE_MODE: "1" };

/** Home, folder for temporary files and working directory of every process that a test file starts. */
const home = mkdtempSync(path.join(tmpdir(), "orvanta-home-"));
process.once("exit", () => rmSync(home, { recursive: true, force: true }));
// What a test calls in its own process keeps nothing in the user's home either.
process.env["ORVANTA_CLI_AUTH_DIR"] = home;

interface OrvantaOptions {
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  input?: string;
}

interface OrvantaResult {
  exitCode: number | null;
  stdout: string;
  stderr: string;
}

export function startOrvanta(args: string[], { cwd = home, env, input }: OrvantaOptions = {}) {
  const child = spawn(process.execPath, [COMMAND, ...args], {
    cwd,
    env: {
      PATH: process.env["PATH"],
      HOME: home,
      TMPDIR: home,
      // The same on Windows.
      USERPROFILE: home,
      TEMP: home,
      ORVANTA_LOCALE: "en",
      ...FROM_SOURCES,
      // As the desktop starts it.
      [ORVANTA_HOST_PIPE_ENV]: "3",
      ...env,
    },
    stdio: ["pipe", "pipe", "pipe", "pipe"],
  });
  child.stdin.end(input);
  return child;
}

export async function readResult(child: ReturnType<typeof startOrvanta>): Promise<OrvantaResult> {
  const [stdout, stderr, [exitCode]] = await Promise.all([
    text(child.stdout),
    text(child.stderr),
    once(child, "close"),
  ]);
  return { exitCode, stdout, stderr };
}

export function orvanta(args: string[], options?: OrvantaOptions): Promise<OrvantaResult> {
  return readResult(startOrvanta(args, options));
}

/** Windows ends a process at once where others send it a signal, so there the desktop lets go of it. */
export function interrupt(child: ReturnType<typeof startOrvanta>): void {
  if (process.platform === "win32") child.stdio[3]!.destroy();
  else child.kill("SIGTERM");
}

/** For tests that type in a terminal. */
export const hasShell = { skip: process.platform === "win32" && "there is no sh" };

/**
 * Gives a line to `sh` as somebody at a terminal does, where `orvanta` is a command. What comes on the
 * screen can be answered with keys.
 */
export async function typeInTerminal(
  line: string,
  options: {
    cwd?: string;
    /** Told all that stands there whenever something comes. */
    onScreen?(screen: string, press: (keys: string) => void): unknown;
  } = {},
): Promise<{ exitCode: number; screen: string }> {
  const { spawn: openTerminal } = await import("@lydell/node-pty");
  const commands = path.resolve(import.meta.dirname, "../node_modules/.bin");
  const terminal = openTerminal("/bin/sh", ["-c", `exec ${line}`], {
    cwd: options.cwd ?? home,
    env: {
      PATH: `${commands}${path.delimiter}${process.env["PATH"]}`,
      HOME: home,
      TMPDIR: home,
      ORVANTA_LOCALE: "en",
      ...FROM_SOURCES,
    },
  });
  let screen = "";
  terminal.onData((data) => {
    screen += data.replaceAll("\r\n", "\n");
    options.onScreen?.(screen, (keys) => terminal.write(keys));
  });
  return new Promise((resolve) => {
    // A shell tells a signal like this.
    terminal.onExit(({ exitCode, signal }) => {
      resolve({ exitCode: signal ? 128 + signal : exitCode, screen });
    });
  });
}

/** Reads a run's standard output as the desktop does: event lines, plain output, and the report. */
export function readRunOutput(stdout: string) {
  const events: AsJson<WorkflowRuntimeEvent>[] = [];
  const reports = new ReportFinder();
  let printed = "";
  for (const line of stdout.match(/.*\n/g) ?? []) {
    if (line.startsWith(EVENT_PREFIX)) events.push(JSON.parse(line.slice(EVENT_PREFIX.length)));
    else printed += reports.take(line);
  }
  if (!reports.report) throw new Error(`No report in: ${stdout}`);
  const report = reports.report as unknown as AsJson<WorkflowExecutionReport>;
  return { events, printed: printed.trim(), report };
}

export async function runJson(args: string[], options: OrvantaOptions = {}) {
  const env = { ORVANTA_DESKTOP_RUNTIME_EVENTS: "1", ...options.env };
  const result = await orvanta(["json", ...args], { ...options, env });
  return { ...result, ...readRunOutput(result.stdout) };
}

export function createFolder(t: TestContext): string {
  const folder = mkdtempSync(path.join(tmpdir(), "orvanta-cli-"));
  t.after(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** A project whose one workflow has the given body; `output` shows a value. */
export function createProject(t: TestContext, body: string, settings = ""): string {
  const folder = createFolder(t);
  writeFileSync(path.join(folder, "package.json"), `{ "name": "test", "version": "1.0.0" }`);
  writeFileSync(
    path.join(folder, "index.ts"),
    `const show = workflow.createOutputNode({ name: "shown" });
    const main = workflow.defineWorkflow({
      name: "main",
      run: async (args, context) => { ${body} },
    });
    export const executor = workflow.defineExecutor({
      projectType: "workflow",
      defaultEntrypoint: "main",
      entrypoints: [
        workflow.defineEntrypoint({
          id: "main", title: "Main", workflow: main, createInput: ({ args }) => args, ${settings}
        }),
      ],
    });`,
  );
  return folder;
}

export const example = (name: string) => path.resolve(import.meta.dirname, "../examples", name);
