import { execFile } from "node:child_process";
import os from "node:os";
import path from "node:path";
import type { DirectoryPickerOptions, FilePickerOptions } from "../shell.ts";
import { demandMacScript, demandPowerShell } from "./run-tool.ts";

type Answer = { missing: true } | { missing: false; lines: string[] };

/**
 * Runs a dialog program; one that is cancelled ends with 1 and prints nothing. Some refuse a title in Chinese where
 * the system's language isn't installed: they are asked again in one that is always there.
 */
function askWith(
  program: string,
  args: string[],
  signal?: AbortSignal,
  env = process.env,
): Promise<Answer> {
  const options = { encoding: "utf8", maxBuffer: Infinity, env, signal } as const;
  return new Promise((resolve, reject) => {
    execFile(program, args, options, (error, output, words) => {
      if (error?.code === "ENOENT") return resolve({ missing: true });
      if (!error || error.code === 1 || signal?.aborted) {
        return resolve({ missing: false, lines: output.split("\n").filter(Boolean) });
      }
      if (env === process.env) {
        return resolve(askWith(program, args, signal, { ...env, LC_ALL: "C.UTF-8" }));
      }
      reject(new Error(`${program} can't show its dialog: ${words.trim() || error.message}`));
    });
  });
}

async function askOnLinux(
  zenity: string[],
  kdialog: string[],
  signal?: AbortSignal,
): Promise<string[]> {
  const first = await askWith("zenity", ["--file-selection", ...zenity], signal);
  const answer = first.missing ? await askWith("kdialog", kdialog, signal) : first;
  if (answer.missing) {
    throw new Error("This system has no dialog for choosing files. Install zenity or kdialog.");
  }
  return answer.lines;
}

/** Where the next dialogs begin on Linux, whose own remember nothing: among the last files, beside the last folder. */
const places = { files: os.homedir(), folders: os.homedir() };

/** Folders end in a separator, so that a dialog opens them and doesn't select them. */
function asFolder(directory: string): string {
  return path.join(directory, path.sep);
}

/** Answers nothing where the user cancels, which is error -128; every other error is told. */
const MAC_DIALOG =
  "function run([kind,json]){const o=JSON.parse(json),app=Application.currentApplication();" +
  "app.includeStandardAdditions=true;app.activate();const p={withPrompt:o.title};" +
  "if(o.startDirectory)p.defaultLocation=Path(o.startDirectory);" +
  "if(o.types&&o.types.length)p.ofType=o.types;" +
  "try{return kind==='folder'?app.chooseFolder(p).toString():" +
  "app.chooseFile({...p,multipleSelectionsAllowed:true}).map(String).join('\\n')}" +
  "catch(error){if(error.errorNumber===-128)return '';throw error}}";

async function askOnMac(kind: "folder" | "files", options: object): Promise<string[]> {
  const answer = await demandMacScript(MAC_DIALOG, [kind, JSON.stringify(options)]);
  return answer.split("\n").filter(Boolean);
}

/**
 * A dialog of a program without a window opens behind all others. This one belongs to a window that is on top,
 * and can't be seen. It is shown twice: a process that was started without a window hides its first one.
 */
const WINDOWS_OWNER =
  "Add-Type -AssemblyName System.Windows.Forms;" +
  "$owner=New-Object Windows.Forms.Form -Property @{TopMost=$true;Opacity=0;ShowInTaskbar=$false;" +
  "StartPosition='CenterScreen';FormBorderStyle='None';Width=1;Height=1};" +
  "$owner.Show();$owner.Hide();$owner.Show();$owner.Activate();";

async function askOnWindows(script: string, options: object): Promise<string[]> {
  const answer = await demandPowerShell(WINDOWS_OWNER + script, options);
  return answer.split(/\r?\n/).filter(Boolean);
}

/** On Linux, the signal closes the dialog as if it were cancelled. */
export async function pickDirectory(
  options: DirectoryPickerOptions,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const { title, startDirectory } = options;
  if (process.platform === "darwin") return (await askOnMac("folder", options))[0];
  if (process.platform === "win32") {
    const script =
      "$d=New-Object Windows.Forms.FolderBrowserDialog;$d.Description=$in.title;" +
      "if($in.startDirectory){$d.SelectedPath=$in.startDirectory};if($d.ShowDialog($owner) -eq 'OK'){$d.SelectedPath}";
    return (await askOnWindows(script, options))[0];
  }
  const start = asFolder(startDirectory ?? places.folders);
  const [directory] = await askOnLinux(
    ["--directory", `--title=${title}`, `--filename=${start}`],
    ["--title", title, "--getexistingdirectory", start],
    signal,
  );
  if (directory) places.folders = path.dirname(directory);
  return directory;
}

/** On Linux, the signal closes the dialog as if it were cancelled. */
export async function pickFiles(
  { title, filters }: FilePickerOptions,
  signal?: AbortSignal,
): Promise<string[]> {
  const patterns = filters.map(({ name, extensions }) => ({
    name,
    // Linux tells upper from lower case, and cameras write "JPG".
    patterns: extensions.flatMap((extension) =>
      extension === "*" ? ["*"] : [`*.${extension}`, `*.${extension.toUpperCase()}`],
    ),
  }));
  if (process.platform === "darwin") {
    const types = filters.flatMap(({ extensions }) => extensions);
    return askOnMac("files", { title, types: types.includes("*") ? [] : types });
  }
  if (process.platform === "win32") {
    const filter = patterns.map((entry) => `${entry.name}|${entry.patterns.join(";")}`).join("|");
    const script =
      "$d=New-Object Windows.Forms.OpenFileDialog;$d.Title=$in.title;$d.Filter=$in.filter;" +
      "$d.Multiselect=$true;if($d.ShowDialog($owner) -eq 'OK'){$d.FileNames}";
    return askOnWindows(script, { title, filter });
  }
  const start = asFolder(places.files);
  const files = await askOnLinux(
    [
      "--multiple",
      "--separator=\n",
      `--title=${title}`,
      `--filename=${start}`,
      ...patterns.map((entry) => `--file-filter=${entry.name} | ${entry.patterns.join(" ")}`),
    ],
    [
      "--title",
      title,
      "--multiple",
      "--separate-output",
      "--getopenfilename",
      start,
      patterns.map((entry) => `${entry.name} (${entry.patterns.join(" ")})`).join("\n"),
    ],
    signal,
  );
  if (files[0]) places.files = path.dirname(files[0]);
  return files;
}
