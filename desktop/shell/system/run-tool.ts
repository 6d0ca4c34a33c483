import { execFile } from "node:child_process";

/** What a tool of the system printed; none when the machine lacks it or it failed. */
export function runTool(program: string, args: string[]): Promise<Buffer | undefined> {
  return new Promise((resolve) => {
    execFile(
      program,
      args,
      { encoding: "buffer", maxBuffer: 256 * 1024 * 1024, windowsHide: true },
      (error, output) => resolve(error ? undefined : output),
    );
  });
}

export async function runToolForText(program: string, args: string[]): Promise<string | undefined> {
  return (await runTool(program, args))?.toString("utf8");
}

/** Runs a script for the automation of macOS; its last value is the answer. */
export function runMacScript(script: string, args: string[] = []): Promise<string | undefined> {
  return runToolForText("osascript", ["-l", "JavaScript", "-e", script, ...args]);
}

/** The script finds the values in `$in`; they are never a part of its text. */
export function createPowerShellArguments(script: string, values: unknown): string[] {
  const json = Buffer.from(JSON.stringify(values)).toString("base64");
  const input = `$in=[Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${json}'))|ConvertFrom-Json;`;
  const encoded = Buffer.from(input + script, "utf16le").toString("base64");
  return ["-NoProfile", "-STA", "-EncodedCommand", encoded];
}

export function runPowerShell(script: string, values: unknown = {}): Promise<string | undefined> {
  const settings = "$ErrorActionPreference='Stop';[Console]::OutputEncoding=[Text.Encoding]::UTF8;";
  return runToolForText("powershell.exe", createPowerShellArguments(settings + script, values));
}
