import { hash } from "node:crypto";
import { constants, copyFileSync, existsSync, realpathSync } from "node:fs";
import path from "node:path";
import { createWorkspacePathComparisonKey } from "../canonical-directory.ts";

/** Tells checkouts apart, also those whose directories have the same name. */
export function createDevelopmentRegistryNamespace(checkoutRoot: string): string {
  return createNamespace(createWorkspacePathComparisonKey(checkoutRoot));
}

/**
 * Every spelling of a checkout's path had a registry of its own once. That of this spelling, or of the
 * folder's real name, becomes the checkout's. Called before the registry is read.
 */
export function takeOverDevelopmentRegistry(userDataDirectory: string, checkoutRoot: string): void {
  const toFile = (namespace: string) =>
    path.join(userDataDirectory, "local-project-registries", `${namespace}.json`);
  const key = createWorkspacePathComparisonKey(checkoutRoot);
  const file = toFile(createNamespace(key));
  if (existsSync(file)) return;
  const root = path.resolve(checkoutRoot);
  const former = [root, realpathSync.native(root)]
    // Where the path leads through a link, the real folder is another checkout.
    .filter((spelling) => createWorkspacePathComparisonKey(spelling) === key)
    .map((spelling) => toFile(createNamespace(spelling)))
    .find((candidate) => existsSync(candidate));
  if (former) copyFileSync(former, file, constants.COPYFILE_EXCL);
}

function createNamespace(root: string): string {
  const name = path
    .basename(root)
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  const digest = hash("sha256", root);
  return `${name || "checkout"}-${digest.slice(0, 12)}`;
}
