import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import type { ShellDirectories, ShellLoginItem } from "../shell.ts";
import { runPowerShell } from "./run-tool.ts";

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
  <key>ProgramArguments</key>
  <array>
${texts}  </array>
</dict>
</plist>
`;
}

/** On Linux and macOS the system starts what a file in a certain folder names. */
function createFileLoginItem(file: string, createText: (args: string[]) => string): ShellLoginItem {
  return {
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

const WINDOWS_RUN_KEY = String.raw`HKCU:\Software\Microsoft\Windows\CurrentVersion\Run`;

function createWindowsLoginItem(name: string, program: string): ShellLoginItem {
  const createCommand = (args: string[]) => [program, ...args].map((arg) => `"${arg}"`).join(" ");
  return {
    async isEnabled(args) {
      const script = `(Get-ItemProperty '${WINDOWS_RUN_KEY}').($in.name)`;
      return (await runPowerShell(script, { name }))?.trim() === createCommand(args);
    },
    async setEnabled(enabled, args) {
      const script = enabled
        ? `Set-ItemProperty '${WINDOWS_RUN_KEY}' $in.name $in.command`
        : `Remove-ItemProperty '${WINDOWS_RUN_KEY}' $in.name -ErrorAction SilentlyContinue`;
      await runPowerShell(script, { name, command: createCommand(args) });
    },
  };
}

export function createLoginItem(options: LoginItemOptions): ShellLoginItem {
  const { name, directories, program, platform = process.platform } = options;
  if (platform === "win32") return createWindowsLoginItem(name, program);
  if (platform === "darwin") {
    const file = path.join(directories.home, "Library", "LaunchAgents", `${name}.plist`);
    return createFileLoginItem(file, (args) => createLaunchAgent(name, [program, ...args]));
  }
  const file = path.join(directories.appData, "autostart", `${name}.desktop`);
  return createFileLoginItem(file, (args) => createDesktopEntry(name, [program, ...args]));
}
