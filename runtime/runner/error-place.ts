import { existsSync, realpathSync } from "node:fs";
import path from "node:path";
import { fileURLToPath } from "node:url";
import {
  readErrorOrigin,
  readPublicErrorMessage,
  readStringProperty,
} from "../base/errors/index.ts";

/**
 * Tells on standard error where in the author's own sources a run failed. "Cannot read properties of
 * undefined" helps nobody without that, and a report has no room for it.
 */
export function tellErrorPlace(error: unknown, workflowDir: string): void {
  const origin = readErrorOrigin(error);
  const stack = readStringProperty(origin, "stack");
  const place = stack && existsSync(workflowDir) && findPlace(stack, realpathSync(workflowDir));
  if (place) console.error(`[workflow] ${readPublicErrorMessage(origin)} (${place})`);
}

/** A frame of a stack, or its first line where a module can't be linked. */
const FRAME = /^(?:\s+at (?:.*? \()?(?:async )?)?(\S.*?):(\d+(?::\d+)?)\)?$/gm;

function findPlace(stack: string, folder: string): string | undefined {
  for (const [, location = "", position] of stack.matchAll(FRAME)) {
    const file = location.startsWith("file:") ? fileURLToPath(location) : location;
    if (!file.startsWith(folder + path.sep) || file.includes("node_modules")) continue;
    return `${path.relative(folder, file)}:${position}`;
  }
  return undefined;
}
