import { isRecord } from "@orvanta/shared/json";
import { readString } from "../presentation/index.ts";

/** Where a file comes from. One that stands in its own address has no name there. */
export function readFileSourceLabel(source: unknown): string | undefined {
  if (!isRecord(source)) return undefined;
  const address = readString(source["uri"]);
  return readString(source["path"]) ?? (/^data:/i.test(address ?? "") ? undefined : address);
}
