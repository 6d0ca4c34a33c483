import { existsSync, realpathSync } from "node:fs";
import path from "node:path";
import { fileURLToPath } from "node:url";
import {
  readErrorOrigin,
  readPublicErrorMessage,
  readStringProperty,
} from "../base/errors/index.ts";

/**
 * Tells on standard error where in the author's own sources a run failed, and answers the place. "Cannot
 * read properties of undefined" helps nobody without that.
 */
export function tellErrorPlace(error: unknown, workflowDir: string): string | undefined {
  if (!existsSync(workflowDir)) return undefined;
  const folder = realpathSync(workflowDir);
  const origin = readErrorOrigin(error);
  // What a library has thrown may know nothing of its caller; the error around it does.
  const place = findPlace(origin, folder) ?? findPlace(error, folder);
  if (place) console.error(`[workflow] ${readPublicErrorMessage(origin)} (${place})`);
  return place;
}

/** A frame of a stack, or its first line where a module can't be linked. */
const FRAME = /^(?:\s+at (?:.*? \()?(?:async )?)?(\S.*?):(\d+(?::\d+)?)\)?$/gm;

function findPlace(error: unknown, folder: string): string | undefined {
  const stack = readStringProperty(error, "stack") ?? "";
  for (const [, location = "", position] of stack.matchAll(FRAME)) {
    const file = location.startsWith("file:") ? fileURLToPath(location) : location;
    if (!file.startsWith(folder + path.sep) || file.includes("node_modules")) continue;
    return `${path.relative(folder, file)}:${position}`;
  }
  return undefined;
}
