import { readFileSync } from "node:fs";
import path from "node:path";
import { isRecord, parseJsonFile } from "@orvanta/shared/json";

/** The project's `package.json`, or nothing when it is missing, unreadable or no record. */
export function readPackageJson(projectDir: string): Record<string, unknown> | undefined {
  try {
    const content: unknown = parseJsonFile(
      readFileSync(path.join(projectDir, "package.json"), "utf8"),
    );
    return isRecord(content) ? content : undefined;
  } catch {
    // Runs don't need the file; whoever does says what is wrong with it.
    return undefined;
  }
}
