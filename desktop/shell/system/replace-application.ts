/** Puts a newer build in the place of an application as soon as that has ended, and starts it. */
import { spawn } from "node:child_process";
import { mkdir, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { ShellReplacement } from "../shell.ts";
import { createPowerShellArguments, runPowerShell, runTool, runToolForText } from "./run-tool.ts";

interface ReplacementOptions extends ShellReplacement {
  /** The process that is waited for. */
  processId: number;
  platform?: NodeJS.Platform;
}

/** Answers what starts the replacement. */
export async function prepareReplacement(options: ReplacementOptions): Promise<() => void> {
  const { platform = process.platform } = options;
  if (platform === "darwin") return prepareOnMac(options);
  if (platform === "win32") return prepareOnWindows(options);
  throw new Error("This system has no way to replace an application.");
}

/** The old one is put aside, and comes back when the new one can't take its place. */
const MAC_SCRIPT = `
while kill -0 "$1"; do sleep 0.1; done
rm -rf "$2.new" "$2.old"
mv "$3" "$2.new" && mv "$2" "$2.old" && { mv "$2.new" "$2" || mv "$2.old" "$2"; }
[ -e "$2" ] && rm -rf "$2.new" "$2.old"
open "$2"`;

async function prepareOnMac(options: ReplacementOptions): Promise<() => void> {
  const { application, packageFile, processId } = options;
  const folder = `${packageFile}-unpacked`;
  await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  await mkdir(folder);
  await runTool("ditto", ["-x", "-k", packageFile, folder]);
  const name = (await readdir(folder)).find((entry) => entry.endsWith(".app"));
  if (!name) throw new Error(`"${path.basename(packageFile)}" holds no application.`);
  const bundle = path.join(folder, name);
  if (!(await isSignedAlike(application, bundle))) throw new SignatureError();
  return () =>
    startHelper("/bin/sh", ["-c", MAC_SCRIPT, "sh", `${processId}`, application, bundle]);
}

/** An application that nobody has signed can't tell by whom the next one must be signed. */
async function isSignedAlike(application: string, bundle: string): Promise<boolean> {
  const own = await runToolForText("codesign", ["-d", "-r-", application]);
  const signer = /designated => (.+)/.exec(own ?? "")?.[1];
  // One that is signed without a certificate names the very files that it consists of.
  if (!signer || signer.startsWith("cdhash")) return true;
  const check = ["--verify", "--deep", "--strict", "-R", `=${signer}`, bundle];
  return (await runTool("codesign", check)) !== undefined;
}

const WINDOWS_CHECK = `
$own = Get-AuthenticodeSignature -LiteralPath $in.application
$new = Get-AuthenticodeSignature -LiteralPath $in.packageFile
$own.Status -ne 'Valid' -or ($new.Status -eq 'Valid' -and $new.SignerCertificate.Subject -eq $own.SignerCertificate.Subject)`;

const WINDOWS_SCRIPT = `
Wait-Process -Id $in.processId -ErrorAction SilentlyContinue
Start-Process -FilePath $in.packageFile -Wait
Start-Process -FilePath $in.application`;

async function prepareOnWindows(options: ReplacementOptions): Promise<() => void> {
  if ((await runPowerShell(WINDOWS_CHECK, options))?.trim() !== "True") throw new SignatureError();
  return () => startHelper("powershell.exe", createPowerShellArguments(WINDOWS_SCRIPT, options));
}

class SignatureError extends Error {
  constructor() {
    super("The update doesn't carry the signature of the application that it replaces.");
  }
}

/** Outlives this process, and stands in no folder that will be replaced. */
function startHelper(program: string, args: string[]): void {
  spawn(program, args, {
    cwd: tmpdir(),
    detached: true,
    stdio: "ignore",
    windowsHide: true,
  }).unref();
}
