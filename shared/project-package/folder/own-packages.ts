import {
  existsSync,
  mkdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { findPackageJSON } from "node:module";
import path from "node:path";
import { assertPackageJsonRecord, parsePackageJson } from "../package-json.ts";

/**
 * Links `orvanta` and `@orvanta/cli` into a project that names them. No registry has them, and while npm can't find
 * them it installs no other package either.
 */
export function linkOwnPackages(projectFolder: string): void {
  try {
    for (const [name, source] of findOwnPackages(projectFolder)) {
      const packages = path.join(projectFolder, "node_modules");
      const link = path.join(packages, name);
      if (existsSync(link)) continue;
      if (mkdirSync(packages, { recursive: true })) {
        // Whoever has installed nothing yet may not have told git to pass by this folder.
        writeFileSync(path.join(packages, ".gitignore"), "*\n");
      }
      mkdirSync(path.dirname(link), { recursive: true });
      rmSync(link, { force: true }); // The repository has moved, and the link leads nowhere.
      symlinkSync(source, link, "junction");
    }
  } catch {
    // Not every disk has links, and the project runs without them.
  }
}

/** Those that the project names, with their folders. */
function findOwnPackages(projectFolder: string): [name: string, folder: string][] {
  const packageJson = parsePackageJson(
    readFileSync(path.join(projectFolder, "package.json"), "utf8"),
  );
  assertPackageJsonRecord(packageJson);
  const { dependencies, devDependencies } = packageJson;
  const named = Object.assign({}, dependencies, devDependencies);
  // Asked for "orvanta", the built tool would find itself.
  const cli = path.dirname(realpathSync(findPackageJSON("@orvanta/cli", import.meta.url)!));
  const own = { "@orvanta/cli": cli, orvanta: path.join(cli, "../runtime") };
  return Object.entries(own).filter(([name]) => Object.hasOwn(named, name));
}
