import { mkdirSync } from "node:fs";
import path from "node:path";
import { LocalDesktopStore } from "../../desktop/host/store/index.ts";
import type { ServerState } from "./state.ts";

/** Configurations of boards and schedules, in the same database in which an application keeps its own. */
export function openRecords(state: ServerState): LocalDesktopStore {
  if (state.records) return state.records;
  mkdirSync(state.dataDir, { recursive: true });
  const records = new LocalDesktopStore(path.join(state.dataDir, "records.sqlite"));
  state.closing.addEventListener("abort", () => records.close());
  return (state.records = records);
}
