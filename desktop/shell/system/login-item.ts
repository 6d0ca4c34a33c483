/*
 * Has the system start a program at login by keeping one text where the platform looks for it: a
 * desktop entry, a launch agent or a value in the registry. A platform's keeping builds that text
 * and reads, writes and removes it, and the login item works through this interface alone. Whether
 * it is enabled is found by comparing whole texts, so an item kept for other arguments or another
 * program counts as disabled.
 */
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import type { ShellDirectories, ShellLoginItem } from "../shell.ts";
import { completeEnvironment } from "./login-environment.ts";
import { demandPowerShell } from "./run-tool.ts";

interface LoginItemOptions {
  name: string;
  directories: ShellDirectories;
  /** The program that the system starts, before the arguments of the login item. */
  program: string;
  platform?: NodeJS.Platform;
}

/** What the system keeps, as one text. */
interface LoginItemKeeping {
  /** The text for these arguments, and after it those that older versions have left. */
  createTexts(args: string[]): [string, ...string[]];
  read(): Promise<string | undefined>;
  write(text: string): Promise<void>;
  remove(): Promise<void>;
}

/** Quotes one argument of a desktop entry's command line. */
function quoteDesktopArgument(argument: string): string {
  // Two layers of escaping, in this order: first the quoting rules of the command line, then those
  // of the file's strings, which double each backslash. `a$b` becomes `a\$b` and ends as
  // `"a\\$b"`. A single `%` would begin a field code, so `50%` is written as `50%%`.
  const escaped = argument.replace(/["`$\\]/g, String.raw`\$&`).replaceAll("%", "%%");
  return `"${escaped.replaceAll("\\", "\\\\")}"`;
}

function createDesktopEntry(name: string, command: string[]): string {
  const exec = command.map(quoteDesktopArgument).join(" ");
  return `[Desktop Entry]\nType=Application\nName=${name}\nExec=${exec}\nTerminal=false\n`;
}

function escapeXml(text: string): string {
  // The ampersand goes first; later it would also change the `&` of `&lt;`.
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
}

/**
 * Stands apart because the older text is made by cutting exactly this line out of the new one.
 */
const PROCESS_TYPE = "  <key>ProcessType</key><string>Interactive</string>\n";

function createLaunchAgent(name: string, command: string[]): string {
  // Each argument has its own element, so it needs no quoting for a shell, only escaping for XML.
  const texts = command.map((part) => `    <string>${escapeXml(part)}</string>\n`).join("");
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${escapeXml(name)}</string>
  <key>RunAtLoad</key><true/>
${PROCESS_TYPE}  <key>ProgramArguments</key>
  <array>
${texts}  </array>
</dict>
</plist>
`;
}

/** On Linux and macOS the system starts what a file in a certain folder names. */
function keepInFile(file: string): Omit<LoginItemKeeping, "createTexts"> {
  return {
    // A missing or unreadable file counts as nothing kept, which makes the item disabled.
    read: () => readFile(file, "utf8").catch(() => undefined),
    async write(text) {
      await mkdir(path.dirname(file), { recursive: true });
      await writeFile(file, text);
    },
    // With `force`, disabling an item that was never enabled is no error.
    remove: () => rm(file, { force: true }),
  };
}

const WINDOWS_RUN_KEY = String.raw`HKCU:\Software\Microsoft\Windows\CurrentVersion\Run`;

function keepInRegistry(name: string): Omit<LoginItemKeeping, "createTexts"> {
  return {
    async read() {
      const script = `(Get-ItemProperty '${WINDOWS_RUN_KEY}').($in.name)`;
      // The printed value ends in a line break, and with it the comparison to the built command
      // would fail. Unlike the reading of a file, a script that fails rejects here.
      return (await demandPowerShell(script, { name })).trim();
    },
    async write(command) {
      const script = `Set-ItemProperty '${WINDOWS_RUN_KEY}' $in.name $in.command`;
      await demandPowerShell(script, { name, command });
    },
    async remove() {
      // Removing a value that doesn't exist would be an error and stop the script, so it is looked
      // up first.
      const isKept = `(Get-ItemProperty '${WINDOWS_RUN_KEY}').($in.name)`;
      const script = `if(${isKept}){Remove-ItemProperty '${WINDOWS_RUN_KEY}' $in.name}`;
      await demandPowerShell(script, { name });
    },
  };
}

function chooseKeeping({
  name,
  directories,
  program,
  platform = process.platform,
}: LoginItemOptions): LoginItemKeeping {
  if (platform === "win32") {
    return {
      createTexts(args) {
        // The program and each argument are quoted, so that spaces don't split them: `"C:\My
        // App\app.exe" "--hidden"`.
        const command = [program, ...args].map((part) => `"${part}"`).join(" ");
        // Without a window of the console: who closed that would end the application.
        return [`conhost.exe --headless ${command}`, command];
      },
      ...keepInRegistry(name),
    };
  }
  if (platform === "darwin") {
    return {
      createTexts(args) {
        const text = createLaunchAgent(name, [program, ...args]);
        // The current text has to come first: it is the one that gets written, and the rest are
        // only recognised.
        return [text, text.replace(PROCESS_TYPE, "")];
      },
      ...keepInFile(path.join(directories.home, "Library", "LaunchAgents", `${name}.plist`)),
    };
  }
  // Every platform besides those two is given a desktop entry.
  return {
    createTexts: (args) => [createDesktopEntry(name, [program, ...args])],
    ...keepInFile(path.join(directories.appData, "autostart", `${name}.desktop`)),
  };
}

export function createLoginItem(options: LoginItemOptions): ShellLoginItem {
  const { platform = process.platform } = options;
  const keeping = chooseKeeping(options);
  return {
    async completeEnvironment(env) {
      if (platform !== "win32") await completeEnvironment(env, platform);
    },
    async isEnabled(args) {
      const [text, ...olderTexts] = keeping.createTexts(args);
      const kept = await keeping.read();
      if (kept === text) return true;
      const isOlder = kept !== undefined && olderTexts.includes(kept);
      // Asking may therefore write: on Windows a kept command without `conhost.exe` counts as
      // enabled and is replaced by the current form at once.
      if (isOlder) await keeping.write(text);
      return isOlder;
    },
    async setEnabled(enabled, args) {
      // The arguments matter only for enabling; removal goes by the name.
      if (enabled) await keeping.write(keeping.createTexts(args)[0]);
      else await keeping.remove();
    },
  };
}
