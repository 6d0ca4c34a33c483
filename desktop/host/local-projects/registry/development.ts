import { hash } from "node:crypto";
import path from "node:path";

/** Tells checkouts apart, also those whose directories have the same name. */
export function createDevelopmentRegistryNamespace(checkoutRoot: string): string {
  const root = path.resolve(checkoutRoot);
  const name = path
    .basename(root)
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  const digest = hash("sha256", root);
  return `${name || "checkout"}-${digest.slice(0, 12)}`;
}
