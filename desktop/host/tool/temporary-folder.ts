/*
 * Lends a new folder to a callback for as long as the callback's promise is pending.
 */
import { rm } from "node:fs/promises";
import { createTemporaryFolder } from "@orvanta/shared/project-files";

/** Removes the folder in every case. */
export async function withTemporaryFolder<Result>(
  prefix: string,
  use: (folder: string) => Promise<Result>,
): Promise<Result> {
  const folder = await createTemporaryFolder(prefix);
  try {
    // Without this `await` the removal would begin while the callback still works.
    return await use(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 });
  }
}
