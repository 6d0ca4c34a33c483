/**
 * npm runs this after each installation. On Windows it has by then put a batch file and two scripts named `node`
 * beside its other commands. A batch file cuts arguments at "&" and runs what follows, and PowerShell opens a text
 * file in its place. All of them leave the way to a `node.exe` that lies there, so this puts it there.
 *
 * The batch file itself stays, because it may be what runs this; `node.exe` comes before it.
 */
import { existsSync, linkSync, renameSync, rmSync, statSync } from "node:fs";
import path from "node:path";

if (process.platform === "win32") {
  const modules = path.join(import.meta.dirname, "..", "node_modules");
  const commands = path.join(modules, ".bin");
  const installed = path.join(modules, "node", "bin", "node.exe");
  const beside = path.join(commands, "node.exe");
  const former = path.join(commands, "node-former.exe");

  if (!existsSync(beside) || !isSameFile(installed, beside)) {
    // A program that runs can't be removed there, only renamed: the installation after this one removes it.
    rmSync(former, { force: true });
    if (existsSync(beside)) renameSync(beside, former);
    linkSync(installed, beside);
  }
  for (const script of ["node", "node.ps1"]) rmSync(path.join(commands, script), { force: true });
}

function isSameFile(one, other) {
  return statSync(one, { bigint: true }).ino === statSync(other, { bigint: true }).ino;
}
