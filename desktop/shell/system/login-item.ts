import { execFile } from "node:child_process";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import type { ShellDirectories, ShellLoginItem } from "../shell.ts";
import { demandPowerShell, runPowerShell } from "./run-tool.ts";

interface LoginItemOptions {
  name: string;
  directories: ShellDirectories;
  /** The program that the system starts, before the arguments of the login item. */
  program: string;
  platform?: NodeJS.Platform;
}

/** Quotes one argument of a desktop entry's command line. */
function quoteDesktopArgument(argument: string): string {
  const escaped = argument.replace(/["`$\\]/g, String.raw`\$&`).replaceAll("%", "%%");
  return `"${escaped.replaceAll("\\", "\\\\")}"`;
}

function createDesktopEntry(name: string, command: string[]): string {
  const exec = command.map(quoteDesktopArgument).join(" ");
  return `[Desktop Entry]\nType=Application\nName=${name}\nExec=${exec}\nTerminal=false\n`;
}

function escapeXml(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

function createLaunchAgent(name: string, command: string[]): string {
  const texts = command.map((part) => `    <string>${escapeXml(part)}</string>\n`).join("");
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${escapeXml(name)}</string>
  <key>RunAtLoad</key><true/>
  <key>ProcessType</key><string>Interactive</string>
  <key>ProgramArguments</key>
  <array>
${texts}  </array>
</dict>
</plist>
`;
}

/** On Linux and macOS the system starts what a file in a certain folder names. */
function createFileLoginItem(
  file: string,
  createText: (args: string[]) => string,
  completeEnvironment: ShellLoginItem["completeEnvironment"],
): ShellLoginItem {
  return {
    completeEnvironment,
    async isEnabled(args) {
      const text = await readFile(file, "utf8").catch(() => undefined);
      return text === createText(args);
    },
    async setEnabled(enabled, args) {
      if (!enabled) return rm(file, { force: true });
      await mkdir(path.dirname(file), { recursive: true });
      await writeFile(file, createText(args));
    },
  };
}

/** Before it, the user's own start-up files may print whatever they like. */
const PATH_MARK = "orvanta-path:";
const SHELL_PATIENCE_MS = 5000;

/** macOS starts applications with a bare PATH, on which neither npm nor node stands, and without a language. */
async function completeMacEnvironment(env: NodeJS.ProcessEnv): Promise<void> {
  if (!env["LANG"]) env["LC_CTYPE"] ??= "UTF-8";
  try {
    const { stdout } = await promisify(execFile)(
      env["SHELL"] || "/bin/zsh",
      ["-lc", `printf '\\n%s%s\\n' ${PATH_MARK} "$PATH"`],
      { env, timeout: SHELL_PATIENCE_MS, killSignal: "SIGKILL" },
    );
    const found = stdout.split("\n").findLast((line) => line.startsWith(PATH_MARK));
    if (found) env["PATH"] = found.slice(PATH_MARK.length);
  } catch (error) {
    console.warn("[desktop-shell] the PATH of the user's shell can't be read:", error);
  }
}

const WINDOWS_RUN_KEY = String.raw`HKCU:\Software\Microsoft\Windows\CurrentVersion\Run`;

function createWindowsLoginItem(name: string, program: string): ShellLoginItem {
  // Without a window of the console: who closed that would end the application.
  const createCommand = (args: string[]) =>
    ["conhost.exe --headless", ...[program, ...args].map((arg) => `"${arg}"`)].join(" ");
  return {
    async completeEnvironment() {},
    async isEnabled(args) {
      const script = `(Get-ItemProperty '${WINDOWS_RUN_KEY}').($in.name)`;
      return (await runPowerShell(script, { name }))?.trim() === createCommand(args);
    },
    async setEnabled(enabled, args) {
      const script = enabled
        ? `Set-ItemProperty '${WINDOWS_RUN_KEY}' $in.name $in.command`
        : `Remove-ItemProperty '${WINDOWS_RUN_KEY}' $in.name -ErrorAction SilentlyContinue`;
      await demandPowerShell(script, { name, command: createCommand(args) });
    },
  };
}

export function createLoginItem(options: LoginItemOptions): ShellLoginItem {
  const { name, directories, program, platform = process.platform } = options;
  if (platform === "win32") return createWindowsLoginItem(name, program);
  if (platform === "darwin") {
    const file = path.join(directories.home, "Library", "LaunchAgents", `${name}.plist`);
    const createText = (args: string[]) => createLaunchAgent(name, [program, ...args]);
    return createFileLoginItem(file, createText, completeMacEnvironment);
  }
  const file = path.join(directories.appData, "autostart", `${name}.desktop`);
  const createText = (args: string[]) => createDesktopEntry(name, [program, ...args]);
  return createFileLoginItem(file, createText, async () => {});
}
