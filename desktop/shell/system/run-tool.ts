import { execFile } from "node:child_process";

/** What a tool of the system printed; fails with the tool's own words. */
function demandTool(program: string, args: string[]): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    execFile(
      program,
      args,
      { encoding: "buffer", maxBuffer: 256 * 1024 * 1024, windowsHide: true },
      (error, output, words) => {
        if (error) reject(new Error(words.toString("utf8").trim() || error.message));
        else resolve(output);
      },
    );
  });
}

/** The same; none when the machine lacks the tool or it failed. */
export function runTool(program: string, args: string[]): Promise<Buffer | undefined> {
  return demandTool(program, args).catch(() => undefined);
}

export async function runToolForText(program: string, args: string[]): Promise<string | undefined> {
  return (await runTool(program, args))?.toString("utf8");
}

/** Runs a script for the automation of macOS; its last value is the answer. */
export function runMacScript(script: string, args: string[] = []): Promise<string | undefined> {
  return demandMacScript(script, args).catch(() => undefined);
}

export async function demandMacScript(script: string, args: string[]): Promise<string> {
  const output = await demandTool("osascript", ["-l", "JavaScript", "-e", script, ...args]);
  return output.toString("utf8");
}

/** The script finds the values in `$in`; they are never a part of its text. */
export function createPowerShellArguments(script: string, values: unknown): string[] {
  const json = Buffer.from(JSON.stringify(values)).toString("base64");
  const input = `$in=[Text.Encoding]::UTF8.GetString([Convert]::FromBase64String('${json}'))|ConvertFrom-Json;`;
  const encoded = Buffer.from(input + script, "utf16le").toString("base64");
  // Errors would come as XML.
  return ["-OutputFormat", "Text", "-NoProfile", "-STA", "-EncodedCommand", encoded];
}

export function runPowerShell(script: string, values: unknown = {}): Promise<string | undefined> {
  return demandPowerShell(script, values).catch(() => undefined);
}

export async function demandPowerShell(script: string, values: unknown): Promise<string> {
  const settings =
    "$ErrorActionPreference='Stop';$ProgressPreference='SilentlyContinue';" +
    "[Console]::OutputEncoding=[Text.Encoding]::UTF8;";
  // PowerShell itself breaks what it prints into lines as wide as a console, in the midst of a path.
  const printing = `${settings}&{${script}}|%{[Console]::WriteLine("$_")}`;
  const output = await demandTool("powershell.exe", createPowerShellArguments(printing, values));
  return output.toString("utf8");
}
