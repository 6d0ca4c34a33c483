import { writeLocalKVEntryFiles } from "./entries.ts";
import type { LocalKVWrite } from "./entries.ts";
import { forEachInTurns } from "./files.ts";
import {
  markLocalKVInspectionIndexDirty,
  withLocalKVInspectionIndexLock,
} from "./inspection-index.ts";

/** Writes entries so that every listing shows them. The caller holds the lock of their namespace. */
export async function writeLocalKVEntries(rootDir: string, writes: LocalKVWrite[]): Promise<void> {
  if (writes.length === 0) return;
  await withLocalKVInspectionIndexLock(rootDir, async () => {
    const inputs = writes.map(({ input }) => input);
    markLocalKVInspectionIndexDirty(rootDir, inputs);
    await forEachInTurns(writes, (write) => writeLocalKVEntryFiles(rootDir, write));
  });
}
